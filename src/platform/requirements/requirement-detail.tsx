import { useEffect } from 'react'
import type { DeliveredContent } from '@/core/api/live/requirements'
import type { PlatformMaterial } from '@/core/api/platform/requirements'
import { formatBeijingDateTime } from '@/core/rules/billing/beijing-days'
import { dotted } from '@/core/rules/lists'
import { lookUp } from '@/core/rules/values'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { Pill } from '@/ui/console/pill'
import { InfoNote } from '@/ui/info-note'
import { platformRequirementsApi } from '../api/requirements'
import { useAction, useAnswer } from '../shared/hooks'
import { labelIn } from '../shared/labels'
import { muted } from '../shared/records'
import { LoadState, SectionCard } from '../shared/widgets'
import { MaterialForm } from './material-form'
import { CountedHeading, ItemRow } from './requirement-parts'
import {
  blockLabel,
  decompositionTitle,
  deliveryLine,
  MaterialStatusLabels,
  materialOutcome,
  RequirementSourceLabels,
  requirementErrorText,
  requirementTitle,
} from './requirement-texts'

const MATERIAL_RELOAD_MS = 3000

export function RequirementDetail({ companyId, id, onClose }: { companyId: string; id: string; onClose(): void }) {
  const loaded = useAnswer(platformRequirementsApi.requirement, companyId, id)
  const sending = useAction(requirementErrorText)
  const { data: detail, reload } = loaded

  // Once, not a poll: a transcription can take very long.
  const isInProgress = detail?.materials.some(({ status }) => status === 'pending' || status === 'transcribing')
  useEffect(() => {
    if (!isInProgress) return
    const timer = setTimeout(reload, MATERIAL_RELOAD_MS)
    return () => clearTimeout(timer)
  }, [isInProgress, reload])

  const uses = detail?.decompositions
    .map((each) => `${decompositionTitle(each)}（依据第 ${each.basisVersion} 版）`)
    .join('、')
  return (
    <ConsoleDrawer
      wide
      title={detail ? requirementTitle(detail.requirement) : '需求'}
      sub={detail && deliveryLine(detail.requirement)}
      busy={!!sending.busy}
      onClose={onClose}
    >
      <LoadState of={loaded} loading="正在加载需求…" />
      {detail && (
        <>
          <DeliveredRequirementView content={detail.content} />
          {uses && <p className="kv-hint">用在拆解：{uses}</p>}
          <SectionCard title="平台投递资料">
            <InfoNote tone="warn">
              只投递客户已经知道的内容：一起开过的会、客户也在的群聊、已经给过客户的方案。不要投递珂沃内部的判断、报价或对客户的评价，投递的内容客户都看得到。
            </InfoNote>
            {detail.materials.length > 0 && <ul aria-label="已投递的资料">{detail.materials.map(materialRow)}</ul>}
            <MaterialForm companyId={companyId} id={id} action={sending} onSent={reload} />
          </SectionCard>
        </>
      )}
    </ConsoleDrawer>
  )
}

function materialRow(material: PlatformMaterial) {
  const { id, title, status, createdAt } = material
  const { label, tone } = lookUp(MaterialStatusLabels, status) ?? { label: status, tone: 'gray' }
  return (
    <ItemRow key={id} line={title} origin={dotted(formatBeijingDateTime(createdAt), materialOutcome(material))}>
      <Pill tone={tone}>{label}</Pill>
    </ItemRow>
  )
}

const sourcesOf = (kinds: string[]) =>
  kinds.map((kind) => labelIn(RequirementSourceLabels, kind)).join('、') || '无出处'

function DeliveredRequirementView({ content }: { content: DeliveredContent | null }) {
  if (!content) return <InfoNote>读不到这一版。</InfoNote>
  const blocks = Object.entries(content.blocks).filter(([, items]) => items.length > 0)
  return (
    <div>
      {blocks.length === 0 && <InfoNote>这一版里还没有已确认的条目。</InfoNote>}
      {blocks.map(([block, items]) => (
        <section key={block}>
          <CountedHeading title={blockLabel(block)} count={items.length} />
          <ul>
            {items.map(({ id, line, sourceKinds }) => (
              <ItemRow
                key={id}
                id={id}
                line={
                  <>
                    {line}
                    {muted(`（${sourcesOf(sourceKinds)}）`)}
                  </>
                }
              />
            ))}
          </ul>
        </section>
      ))}
      {content.withheld > 0 && (
        <InfoNote className="mt-3">另有 {content.withheld} 条来自资料、客户还没核实，不带出企业。</InfoNote>
      )}
    </div>
  )
}
