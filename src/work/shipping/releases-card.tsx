import { useState } from 'react'
import { api } from '@/core/api'
import type { Release, ReleaseAction, ShippingFeature } from '@/core/api/work/shipping'
import { useDateTimeFormatter } from '@/core/format/use-time'
import { useBaseTranslate } from '@/core/i18n'
import { createOnce } from '@/core/request-key'
import { needsNote, RELEASE_ENVIRONMENTS, releaseActionsFor } from '@/core/rules/work/shipping'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Input, TextArea } from '@/ui/forms/input'
import { Select } from '@/ui/forms/select'
import { Fact, Facts } from '@/ui/page/facts'
import { Fold } from '@/ui/page/fold'
import { useDraft } from '../use-draft'
import { mutate } from './mutate'
import { evidenceOf, plainOptions, ShipButton, ShipSection, spaced, textOf } from './widgets'

type Action = ReleaseAction['action']

const TONES = {
  planned: 'amber',
  approved: 'amber',
  running: 'blue',
  succeeded: 'green',
  failed: 'red',
  rolled_back: 'red',
} as const
const SETBACKS: Action[] = ['fail', 'readback_fail', 'rollback']

export function ReleasesCard({ feature: { releases } }: { feature: ShippingFeature }) {
  const t = useBaseTranslate()
  const [planning, setPlanning] = useState(false)
  const draft = useDraft({
    environment: 'staging' as Release['environment'],
    version: '',
    commitSha: '',
    releaseNotes: '',
    rollbackPlan: '',
    metric: '',
  })
  const text = textOf(draft)

  async function plan() {
    const { metric, ...release } = draft.values
    const baseline = metric.trim() ? [{ metric: metric.trim(), capturedAt: new Date().toISOString() }] : []
    // The key leaves out the baseline's time, which is another at each press.
    const create = (id: string) =>
      createOnce(`release:${id}`, draft.values, (requestId) =>
        api.createShippingRelease(id, { ...release, baseline }, requestId),
      )
    if (await mutate(create, 'shipping_release_planned', { environment: release.environment })) setPlanning(false)
  }

  const toggle = (
    <Button size="small" onClick={() => setPlanning(!planning)}>
      {t(planning ? 'ship.closePlanner' : 'ship.planRelease')}
    </Button>
  )
  return (
    <ShipSection eyebrow={t('ship.sectionRelease')} title={t('ship.releaseSectionTitle')} action={toggle}>
      {planning && (
        <div className="kv-ship-fields">
          <Select
            ariaLabel={t('ship.environment')}
            value={draft.values.environment}
            options={plainOptions(RELEASE_ENVIRONMENTS)}
            onValueChange={(environment) => draft.set({ environment })}
          />
          <Input {...text('version', t('ship.versionPh'))} />
          <Input {...text('commitSha', t('ship.commitShaPh'))} />
          <TextArea rows={3} {...text('releaseNotes', t('ship.releaseNotesPh'))} />
          <TextArea rows={3} {...text('rollbackPlan', t('ship.rollbackPlanPh'))} />
          <div className="grid content-between gap-2">
            <Input {...text('metric', t('ship.baselinePh'))} />
            <ShipButton size="normal" variant="primary" onClick={plan}>
              {t('ship.createReleaseGate')}
            </ShipButton>
          </div>
        </div>
      )}
      {releases.map((release) => (
        <ReleaseGate key={release.id} release={release} />
      ))}
      {releases.length === 0 && <p className="kv-none">{t('ship.noReleasesYet')}</p>}
    </ShipSection>
  )
}

function bodyOf(action: Action, note: string): ReleaseAction {
  if (!needsNote(action)) return { action, note: note || undefined }
  return action === 'rollback' ? { action, reason: note } : { action, evidence: evidenceOf(note) }
}

function ReleaseGate({ release }: { release: Release }) {
  const t = useBaseTranslate()
  const format = useDateTimeFormatter()
  const [note, setNote] = useState('')
  const { environment, status, readbackStatus, readbackDueAt } = release
  const actions = releaseActionsFor(release)
  const noteLabel = t(actions.some(needsNote) ? 'ship.smokeEvidence' : 'ship.optionalNote')

  async function act(action: Action) {
    const send = (id: string) => api.shippingReleaseAction(id, release.id, bodyOf(action, note.trim()))
    if (await mutate(send, 'shipping_release_action', { environment, action })) setNote('')
  }

  const summary = (
    <>
      <span className="kv-row-main">
        <span className="kv-row-title">{release.version || release.commitSha || t('ship.unversioned')}</span>
        <span className="kv-row-meta">
          {spaced(status)}
          {readbackStatus && ` · readback ${readbackStatus}`}
          {readbackDueAt && ` · due ${format(readbackDueAt)}`}
        </span>
      </span>
      <Badge tone={TONES[status]}>{environment}</Badge>
    </>
  )
  return (
    <Fold summary={summary}>
      <Facts className="whitespace-pre-wrap">
        <Fact label={t('ship.releaseNotesLabel')}>{release.releaseNotes || null}</Fact>
        <Fact label={t('ship.rollbackPlanLabel')}>{release.rollbackPlan || null}</Fact>
      </Facts>
      {actions.length > 0 && (
        <div className="kv-ship-add">
          <Input
            inputSize="sm"
            aria-label={noteLabel}
            placeholder={noteLabel}
            value={note}
            onChange={({ target }) => setNote(target.value)}
          />
          {actions.map((action) => (
            <ShipButton
              key={action}
              variant={SETBACKS.includes(action) ? 'danger' : 'primary'}
              disabled={needsNote(action) && !note.trim()}
              onClick={() => act(action)}
            >
              {spaced(action)}
            </ShipButton>
          ))}
        </div>
      )}
    </Fold>
  )
}
