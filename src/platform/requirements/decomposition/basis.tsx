// The delivered requirements that a decomposition rests on, and what their newer versions changed.
import type { BasisRequirement, BasisUpdate } from '@/core/api/platform/requirements'
import { itemsOf } from '@/core/rules/platform/decompositions'
import { confirmDialog } from '@/ui/console/confirm'
import { Pill } from '@/ui/console/pill'
import { platformRequirementsApi } from '../../api/requirements'
import { useAnswer } from '../../shared/hooks'
import { SectionCard, SmallButton } from '../../shared/widgets'
import { ItemRow } from '../requirement-parts'
import { requirementTitle } from '../requirement-texts'
import { OfferSelect } from './offer-select'
import type { Editor } from './use-decomposition'

export function Basis({ editor }: { editor: Editor }) {
  const { id, locked, run } = editor
  const { requirements } = editor.stored

  const takeIn = (requirementId: string) =>
    run('takein', async () => {
      const answer = await platformRequirementsApi.takeIn(id, requirementId)
      if (answer.dropped > 0) editor.setNotice(`已改用新版本，${answer.dropped} 条已去掉的条目从岗位上拿掉了。`)
      return answer
    })

  async function remove(requirement: BasisRequirement) {
    const question = {
      title: `不再依据「${requirementTitle(requirement)}」？`,
      body: '它的条目会从所有岗位上拿掉。',
      okText: '移出',
    }
    if (await confirmDialog(question))
      await run('remove', () => platformRequirementsApi.removeRequirement(id, requirement.id))
  }

  return (
    <>
      {requirements.map(
        ({ update, ...each }) =>
          update && (
            <BasisUpdateCallout
              key={each.id}
              requirement={each}
              update={update}
              busy={locked}
              onTakeIn={() => takeIn(each.id)}
            />
          ),
      )}
      <SectionCard title="依据的需求">
        <ul>
          {requirements.map((each) => (
            <ItemRow
              key={each.id}
              line={<span className="kv-label">{requirementTitle(each)}</span>}
              origin={`依据第 ${each.basisVersion} 版 · ${itemsOf(each.content).length} 条`}
            >
              {each.archived && <Pill tone="gray">客户已归档</Pill>}
              {requirements.length > 1 && (
                <SmallButton variant="ghost" disabled={locked} onClick={() => remove(each)}>
                  移出
                </SmallButton>
              )}
            </ItemRow>
          ))}
        </ul>
        <AddRequirementPicker editor={editor} />
      </SectionCard>
    </>
  )
}

interface BasisUpdateCalloutProps {
  requirement: BasisRequirement
  update: BasisUpdate
  busy: boolean
  onTakeIn(): void
}

function BasisUpdateCallout({ requirement, update, busy, onTakeIn }: BasisUpdateCalloutProps) {
  const { basisVersion, deliveredVersion } = requirement
  const changes = [
    ...update.changed.map(({ before, after }) => ({
      verb: '改了',
      id: after.id,
      line: `${before.line} → ${after.line}`,
    })),
    ...update.added.map((item) => ({ verb: '新增', ...item })),
    ...update.removed.map((item) => ({ verb: '去掉了', ...item })),
  ]
  return (
    <div className="kv-note kv-note-warn">
      <b>
        {`所依据的需求已更新：「${requirementTitle(requirement)}」客户交付了第 ${deliveredVersion} 版，这份拆解依据的是第 ${basisVersion} 版。${update.summary}。`}
      </b>
      <ul>
        {changes.map(({ verb, id, line }) => (
          <ItemRow
            key={id}
            line={
              <>
                {verb} <code>{id}</code>：{line}
              </>
            }
          />
        ))}
      </ul>
      <div className="kv-actions">
        <SmallButton disabled={busy} onClick={onTakeIn}>
          改用第 {deliveredVersion} 版
        </SmallButton>
        <span className="kv-secondary">去掉的条目会从岗位上拿掉；新增的条目进「还没有岗位承接」。</span>
      </div>
    </div>
  )
}

function AddRequirementPicker({ editor: { id, stored, locked, run } }: { editor: Editor }) {
  const { data } = useAnswer(platformRequirementsApi.overview)
  const company = data?.companies.find((each) => each.id === stored.decomposition.companyId)
  const offered = company?.requirements.filter((each) => !stored.requirements.some((taken) => taken.id === each.id))
  if (!offered?.length) return null
  return (
    <OfferSelect
      label="再加一份客户已交付的需求"
      placeholder="再加一份客户已交付的需求…"
      className="max-w-80"
      disabled={locked}
      items={offered}
      labelOf={(each) => `${requirementTitle(each)}（第 ${each.deliveredVersion} 版）`}
      onPick={(each) => run('add', () => platformRequirementsApi.takeIn(id, each.id))}
    />
  )
}
