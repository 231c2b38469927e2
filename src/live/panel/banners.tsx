import type { ReactNode } from 'react'
import { useNow } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { ceilSeconds } from '@/core/rules/live/call-handoffs'
import { ENDING_MAX_LEAD_MS } from '@/core/rules/live/call-wire'
import { Button } from '@/ui/button'
import type { LiveCallController } from '../call/controller'
import type { LiveCallSnapshot } from '../session/snapshot'

interface BannersProps {
  name: string
  snapshot: LiveCallSnapshot
  controller: LiveCallController
}

/** While the employee counts down to hang up, nothing else asks for attention. */
export function CallBanners({ name, snapshot, controller }: BannersProps) {
  const t = useTranslate()
  const { ending, idleCheck, missedHandoff } = snapshot
  const live = snapshot.phase === 'live'
  if (ending) {
    return (
      <Banner
        label={t('live.ending.label', { name })}
        keep={t('live.ending.keep')}
        live={live}
        onKeep={controller.keepCall}
      >
        <EndingCountdown name={name} until={ending.until} />
      </Banner>
    )
  }
  return (
    <>
      {idleCheck && (
        <Banner
          label={t('live.idleCheck.title')}
          keep={t('live.idleCheck.keep')}
          live={live}
          onKeep={controller.stillHere}
        >
          <b>{t('live.idleCheck.title')}</b> {t('live.idleCheck.body')}
        </Banner>
      )}
      {missedHandoff && (
        <p className="kv-call-notice" role="status" aria-label={t('live.missed.label')}>
          {t('live.missed.hint')}：{missedHandoff.text}
        </p>
      )}
    </>
  )
}

export function EndingCountdown({ name, until }: { name: string; until: number }) {
  const t = useTranslate()
  const now = useNow(true, 250)
  const n = ceilSeconds(Math.min(ENDING_MAX_LEAD_MS, until - now))
  return n > 0 ? t('live.ending.countdown', { name, n }) : t('live.ending.soon', { name })
}

function Banner(props: { label: string; keep: string; live: boolean; onKeep(): void; children: ReactNode }) {
  return (
    <div className="kv-call-notice" role="alert" aria-label={props.label}>
      <p>{props.children}</p>
      <Button variant="primary" size="small" disabled={!props.live} onClick={props.onKeep}>
        {props.keep}
      </Button>
    </div>
  )
}
