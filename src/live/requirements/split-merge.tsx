import { useState } from 'react'
import type { Requirement } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import { dotted, toggled } from '@/core/rules/lists'
import { MAX_REQUIREMENT_TITLE_CHARS, placedItems } from '@/core/rules/live/requirements'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { useRequirementTimeFormat } from '@/ui/requirement-kit'
import { reveal } from '@/ui/reveal'
import { EmptyState } from '@/ui/states'
import { requirementsApi, useRequirementList } from './api'
import { RequirementContentView } from './content-view'
import { RadioRow, requirementTitle, SideView, WhenLoaded } from './parts'
import type { RequirementPanel } from './use-requirement'

type ViewProps = { panel: RequirementPanel; onClose(): void }

export function RequirementSplit({ panel, onClose }: ViewProps) {
  const t = useTranslate()
  const { requirement, content } = panel.document
  const [ticked, setTicked] = useState<string[]>([])
  const [typed, setTyped] = useState('')
  const items = placedItems(content)
  // A colleague may have deleted a ticked item.
  const [itemIds, title] = [ticked.filter((id) => items.has(id)), typed.trim()]
  const takesAll = items.size > 0 && itemIds.length >= items.size

  async function split() {
    const request = requirementsApi.split(requirement.id, { baseVersion: requirement.currentVersion, itemIds, title })
    const text = t('live.req.p.splitDone', { n: itemIds.length, title })
    if (await panel.run(request, (link) => ({ text, link }))) onClose()
  }

  return (
    <>
      <RequirementContentView
        panel={panel}
        content={content}
        mode="split"
        picked={itemIds}
        onPick={(id) => setTicked(toggled(ticked, id))}
      />
      <form className="kv-note kv-req-split" aria-label={t('live.req.p.split')} onSubmit={submitting(split)}>
        <p>{t('live.req.p.splitHint', { n: itemIds.length })}</p>
        <div className="kv-actions">
          <Input
            inputSize="sm"
            aria-label={t('live.req.p.splitTitle')}
            placeholder={t('live.req.p.splitTitle')}
            maxLength={MAX_REQUIREMENT_TITLE_CHARS}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
          />
          <Button type="submit" variant="primary" disabled={panel.busy || !title || takesAll || itemIds.length === 0}>
            {t('live.req.p.splitGo')}
          </Button>
        </div>
        {takesAll && <FieldError>{t('live.req.p.splitAll')}</FieldError>}
      </form>
    </>
  )
}

export function RequirementMergePicker({ panel, onClose }: ViewProps) {
  const [t, time] = [useTranslate(), useRequirementTimeFormat()]
  const { requirement } = panel.document
  const list = useRequirementList()
  const [chosenId, setChosenId] = useState('')
  const others = list.data?.filter(({ id, archived }) => id !== requirement.id && !archived) ?? []
  const [chosen, into] = [others.find(({ id }) => id === chosenId), requirementTitle(requirement)]

  async function merge(from: Requirement) {
    const versions = { baseVersion: requirement.currentVersion, fromBaseVersion: from.currentVersion }
    const request = requirementsApi.merge(requirement.id, { fromId: from.id, ...versions })
    if (await panel.run(request, () => t('live.req.p.mergeDone', { title: requirementTitle(from) }))) onClose()
    // It may be the other one that has changed, and its old version would be refused for ever.
    else list.reload()
  }

  return (
    <SideView title={t('live.req.p.mergeTitle', { title: into })} closeLabel={t('common.cancel')} onClose={onClose}>
      <p className="kv-hint">{t('live.req.p.mergeHint')}</p>
      <WhenLoaded of={list}>
        {() =>
          others.length === 0 ? (
            <EmptyState>{t('live.req.p.mergeNone')}</EmptyState>
          ) : (
            <div role="radiogroup" aria-label={t('live.req.p.merge')} className="kv-req-choices">
              {others.map((each) => (
                <RadioRow
                  key={each.id}
                  name="merged"
                  label={requirementTitle(each)}
                  hint={dotted(
                    t('live.req.version', { v: each.currentVersion }),
                    t('live.req.p.items', { n: each.counts.total }),
                    time(each.updatedAt),
                  )}
                  checked={each === chosen}
                  onChange={() => setChosenId(each.id)}
                />
              ))}
            </div>
          )
        }
      </WhenLoaded>
      {chosen && (
        <div ref={reveal} className="kv-note kv-note-warn kv-req-viewing">
          <p role="status">
            {t('live.req.p.mergeSure', { n: chosen.counts.total, from: requirementTitle(chosen), into })}
          </p>
          <Button variant="primary" busy={panel.busy} onClick={() => merge(chosen)}>
            {t('live.req.p.mergeGo')}
          </Button>
        </div>
      )}
    </SideView>
  )
}
