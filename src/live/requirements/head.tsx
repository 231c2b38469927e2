import type { RequirementDocument } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { requirementDeliveryState } from '@/core/rules/live/requirements'
import { Button, IconButton } from '@/ui/button'
import { IconArrowLeft } from '@/ui/icons'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { RequirementStatusBadge, requirementSummaryLine, useRequirementTimeFormat } from '@/ui/requirement-kit'
import { requirementsApi } from './api'
import { focusOnOpening, requirementTitle, usePersonNames } from './parts'
import type { RequirementPanel } from './use-requirement'

export function BackButton({ onBack }: { onBack(): void }) {
  const t = useTranslate()
  return (
    <IconButton label={t('live.pick.back')} onClick={onBack}>
      <IconArrowLeft />
    </IconButton>
  )
}

export function RequirementHead({ document, onBack }: { document: RequirementDocument; onBack?(): void }) {
  const [t, time, nameOf] = [useTranslate(), useRequirementTimeFormat(), usePersonNames()]
  const { requirement, participants } = document
  const { confirmedVersion, status } = requirement
  const { delivered, pending } = requirementDeliveryState(document)
  const names = participants.map(
    ({ id, name, role }) => (name ?? nameOf(id)) + (role === 'owner' ? t('live.req.ownerMark') : ''),
  )
  return (
    <header className="kv-req-head">
      <div>
        {onBack && <BackButton onBack={onBack} />}
        <h2>{requirementTitle(requirement)}</h2>
        <RequirementStatusBadge requirement={requirement} />
      </div>
      <p>
        {dotted(
          requirementSummaryLine(t, requirement, time),
          confirmedVersion && status !== 'confirmed' && t('live.req.confirmedAt', { v: confirmedVersion }),
        )}
      </p>
      <p>
        {delivered &&
          t('live.req.d.delivered', {
            v: delivered.version,
            name: delivered.deliveredByName ?? nameOf(delivered.deliveredBy),
            time: time(delivered.deliveredAt),
          })}
        {delivered && pending && ' · '}
        {pending && <em>{t('live.req.d.pending', { v: pending })}</em>}
      </p>
      {names.length > 0 && <p>{t('live.req.participants', { names: names.join('、') })}</p>}
    </header>
  )
}

export function DeliveryQuestion({ panel, v, onClose }: { panel: RequirementPanel; v: number; onClose(): void }) {
  const t = useTranslate()
  const title = t('live.req.d.askTitle', { v })
  useEscapeToClose(() => panel.busy || onClose())

  async function deliver() {
    await panel.run(requirementsApi.deliver(panel.document.requirement.id, v), () => t('live.req.d.notice', { v }))
    onClose()
  }

  return (
    <div ref={focusOnOpening} tabIndex={-1} role="alertdialog" aria-label={title} className="kv-note kv-req-advice">
      <b>{title}</b>
      <p>{t('live.req.d.askBody')}</p>
      <div className="kv-actions justify-end">
        <Button disabled={panel.busy} onClick={onClose}>
          {t('common.cancel')}
        </Button>
        <Button variant="primary" busy={panel.busy} onClick={deliver}>
          {t('live.req.d.go', { v })}
        </Button>
      </div>
    </div>
  )
}
