import type { CallHandoffSummary, LiveCall } from '@/core/api/live/live-calls'
import { useTranslate } from '@/core/i18n'
import { openWorkItem } from '@/core/navigation/openers'
import { HANDOFF_LINE_KEYS, type HandoffLineStatus, handoffStatusKey } from '@/core/rules/live/call-handoffs'
import { isCallOngoing } from '@/core/rules/live/live-call'
import { LinkButton } from '@/ui/button'
import { IconCheckCircle, type IconComponent, IconCube, IconWarning } from '@/ui/icons'
import './records.css'

const HANDOFF_LINE_LOOKS: Record<HandoffLineStatus, [tone: string, IconComponent]> = {
  working: ['blue', IconCube],
  handed: ['green', IconCheckCircle],
  done: ['green', IconCheckCircle],
  needsYou: ['amber', IconWarning],
  notDone: ['amber', IconWarning],
  notHanded: ['amber', IconWarning],
  cancelled: ['gray', IconCube],
}

export function HandoffStatusRow({
  handoff,
  name,
  live,
}: {
  handoff: CallHandoffSummary
  name: string
  live: boolean
}) {
  const t = useTranslate()
  const status = handoffStatusKey(handoff, live)
  if (!status) return null
  const [tone, Icon] = HANDOFF_LINE_LOOKS[status]
  const workItemId = status !== 'cancelled' && handoff.workItem?.id
  return (
    <p className="kv-call-handed" data-call-tone={tone}>
      <Icon />
      <span>{t(HANDOFF_LINE_KEYS[status], { name })}</span>
      <span className="kv-cut">{handoff.title}</span>
      {workItemId && <LinkButton onClick={() => openWorkItem(workItemId)}>{t('live.work.open')}</LinkButton>}
    </p>
  )
}

/** A proposal that was never answered has not been handed over; while the call runs, it may still be. */
export const handoffsOf = (call: LiveCall) =>
  (call.handoffs ?? []).flatMap((handoff): CallHandoffSummary[] => {
    if (handoff.state !== 'proposed') return [handoff]
    return isCallOngoing(call) ? [] : [{ ...handoff, state: 'cancelled' }]
  })

export function LiveHandoffSummaryList({ call, name }: { call: LiveCall; name: string }) {
  const t = useTranslate()
  const handoffs = handoffsOf(call)
  if (handoffs.length === 0) return null
  return (
    <ul aria-label={t('live.handoff.summaryLabel')}>
      {handoffs.map((handoff) => (
        <li key={handoff.id}>
          <HandoffStatusRow handoff={handoff} name={name} live={false} />
        </li>
      ))}
    </ul>
  )
}
