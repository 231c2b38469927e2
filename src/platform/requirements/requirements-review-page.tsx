import { useState } from 'react'
import type {
  CompanyRequirements,
  DecompositionSummary,
  DeliveredRequirementSummary,
} from '@/core/api/platform/requirements'
import { formatBeijingDateTime } from '@/core/rules/billing/beijing-days'
import { dotted } from '@/core/rules/lists'
import { Card, CardHead } from '@/ui/card'
import { Pill } from '@/ui/console/pill'
import { IconChevronRight, IconList, IconPlus } from '@/ui/icons'
import { PageHead } from '@/ui/page/page-head'
import { EmptyState } from '@/ui/states'
import { platformRequirementsApi } from '../api/requirements'
import { linkTo } from '../routing/navigation'
import { useAnswer } from '../shared/hooks'
import { ConsoleView, LoadState, RefreshButton, SmallButton, Subsection } from '../shared/widgets'
import { NewDecompositionForm } from './new-decomposition-form'
import { RequirementDetail } from './requirement-detail'
import { DecompositionPill } from './requirement-parts'
import { decompositionTitle, deliveryLine, requirementTitle } from './requirement-texts'

const NONE_DELIVERED =
  '这家企业还没有交付过需求。客户确认一个版本，再由企业管理员或负责人交付给珂沃之后，才会出现在这里。'

export function RequirementsReviewPage() {
  const overview = useAnswer(platformRequirementsApi.overview)
  const [opened, setOpened] = useState<{ companyId: string; id: string } | null>(null)
  const [creatingFor, setCreatingFor] = useState<CompanyRequirements | null>(null)

  function closeDetail() {
    setOpened(null)
    overview.reload()
  }

  return (
    <ConsoleView>
      <PageHead
        title="需求与拆解"
        sub="这里是企业交付给珂沃的需求，只含交付版本里已确认的条目。没交付的需求、草稿、未核实的资料内容和访谈原话都留在企业里。"
      >
        <RefreshButton {...overview} />
      </PageHead>
      <LoadState of={overview} loading="正在加载需求…" />
      {overview.data?.companies.length === 0 && <EmptyState icon={<IconList />}>还没有企业打开需求库。</EmptyState>}
      {overview.data?.companies.map((company) => {
        const { id: companyId, name, requirements, decompositions } = company
        const create = (
          <SmallButton icon={<IconPlus />} disabled={requirements.length === 0} onClick={() => setCreatingFor(company)}>
            新建拆解
          </SmallButton>
        )
        return (
          <Card key={companyId} aria-label={name} className="kv-needs-of">
            <CardHead title={name} extra={create} />
            <div>
              <Subsection title="客户已交付的需求" hint={requirements.length === 0 && NONE_DELIVERED}>
                {requirements.map((each) => (
                  <RequirementRow
                    key={each.id}
                    requirement={each}
                    onOpen={() => setOpened({ companyId, id: each.id })}
                  />
                ))}
              </Subsection>
              <Subsection title="拆解" hint={decompositions.length === 0 && '还没有拆解。'}>
                {decompositions.map((each) => (
                  <DecompositionRow key={each.id} {...each} />
                ))}
              </Subsection>
            </div>
          </Card>
        )
      })}
      {opened && <RequirementDetail {...opened} onClose={closeDetail} />}
      {creatingFor && <NewDecompositionForm company={creatingFor} onClose={() => setCreatingFor(null)} />}
    </ConsoleView>
  )
}

function RequirementRow({ requirement, onOpen }: { requirement: DeliveredRequirementSummary; onOpen(): void }) {
  const { total = 0, withheld = 0 } = requirement.counts ?? {}
  return (
    <button type="button" className="kv-row kv-row-flush" onClick={onOpen}>
      <span className="kv-row-main">
        <b className="kv-row-title">{requirementTitle(requirement)}</b>
        <span className="kv-row-meta">{deliveryLine(requirement)}</span>
      </span>
      <span>
        {total} 条{withheld > 0 && <span className="kv-row-meta">另有 {withheld} 条资料内容未核实，不带出</span>}
      </span>
      <IconChevronRight />
    </button>
  )
}

function DecompositionRow(summary: DecompositionSummary) {
  const { id, roles, requirementIds, updatedAt, stale } = summary
  return (
    <a className="kv-row kv-row-flush kv-plain-link" {...linkTo({ page: 'decomposition', id })}>
      <span className="kv-row-main">
        <b className="kv-row-title">{decompositionTitle(summary)}</b>
        <span className="kv-row-meta">
          {dotted(`${roles} 个岗位`, `${requirementIds.length} 份需求`, `更新于 ${formatBeijingDateTime(updatedAt)}`)}
        </span>
      </span>
      <span className="kv-badges">
        <DecompositionPill {...summary} />
        {stale.length > 0 && <Pill tone="amber">所依据的需求已更新</Pill>}
      </span>
    </a>
  )
}
