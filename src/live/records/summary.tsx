import { useState } from 'react'
import type { CallSummary, LiveCall } from '@/core/api/live/live-calls'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { useUserId } from '@/core/session/session'
import { usePoll } from '@/core/use-poll'
import { Button } from '@/ui/button'
import { useRequest } from '@/ui/use-request'
import { liveApi } from '../live-api'

const SUMMARY_POLL_INTERVAL_MS = 3000
const SUMMARY_POLL_LIMIT = 60

/** Follows a summary while it is being written. */
export function CallSummaryLoader({ call: { id, startedBy }, name }: { call: LiveCall; name: string }) {
  const { data: summary, reload, replace } = useResource(`call-summary:${id}`, () => liveApi.summary(id))
  const [polls, setPolls] = useState(0)
  const { busy, run } = useRequest()
  const canRetry = useUserId() === startedBy

  function poll() {
    setPolls(polls + 1)
    void reload()
  }
  usePoll(summary?.status === 'pending' && polls < SUMMARY_POLL_LIMIT, SUMMARY_POLL_INTERVAL_MS, poll)

  const retry = () =>
    run(async () => {
      replace((await liveApi.retrySummary(id).catch(() => liveApi.summary(id))) ?? summary)
      setPolls(0)
    })

  return (
    summary && <CallSummaryPanel summary={summary} name={name} retrying={busy} onRetry={canRetry ? retry : undefined} />
  )
}

function CallSummaryPanel(props: { summary: CallSummary; name: string; retrying: boolean; onRetry?(): void }) {
  const t = useTranslate()
  const { name, retrying, onRetry } = props
  const { status, summary, points, commitments, open } = props.summary
  const promisedBy = (wanted: string) => commitments.filter(({ who }) => who === wanted).map(({ what }) => what)
  if (status === 'none') return null
  return (
    <section className="kv-call-summary" aria-live="polite">
      <h3>{t('live.summary.title')}</h3>
      <p>{status === 'ready' ? summary : t(`live.summary.${status}`)}</p>
      {status === 'failed' && onRetry && (
        <Button size="small" busy={retrying} onClick={onRetry}>
          {t(retrying ? 'live.loading' : 'live.retry')}
        </Button>
      )}
      <SummaryList title={t('live.summary.points')} items={points} />
      <SummaryList title={t('live.summary.agentPromised', { name })} items={promisedBy('agent')} />
      <SummaryList title={t('live.summary.userAsked')} items={promisedBy('user')} />
      <SummaryList title={t('live.summary.open')} items={open} />
    </section>
  )
}

function SummaryList({ title, items }: { title: string; items: string[] }) {
  if (items.length === 0) return null
  return (
    <div>
      <h4>{title}</h4>
      <ol>
        {[...new Set(items)].map((item) => (
          <li key={item}>{item}</li>
        ))}
      </ol>
    </div>
  )
}
