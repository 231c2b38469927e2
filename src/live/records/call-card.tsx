import { useEffect, useState } from 'react'
import type { LiveCall } from '@/core/api/live/live-calls'
import { type Translate, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { INTERVIEW_SCENE, interviewDraftFlags, liveBillingLabel, liveCallOutcome } from '@/core/rules/live/live-call'
import type { Slots } from '@/core/slots'
import { useConversation } from '@/core/stores/conversations'
import { useParticipants } from '@/core/stores/participants'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { cssVars } from '@/ui/css-vars'
import { IconList, IconPhone } from '@/ui/icons'
import { liveApi } from '../live-api'
import { useCallsRevision, useConversationCalls } from '../stores'
import { LiveHandoffSummaryList } from './call-handoff-list'
import { CALL_OUTCOME_TONES, callOutcomeText, mayHaveSummary } from './call-words'
import { CallRecordsDialog } from './dialogs'
import { InterviewActions } from './interview-actions'

/** The summary is written after the call, and the conversation hears of it: a card without one asks again then. */
function useCallSummaryLine(call: LiveCall, conversationId: string): string | null {
  const [settled, setSettled] = useState<number | null>(null)
  const changes = useCallsRevision(conversationId)
  const key = mayHaveSummary(call) ? `call-summary:${call.id}` : null
  const { data } = useResource(key, () => liveApi.summary(call.id), {
    revision: settled ?? changes,
    refreshOnHello: false,
  })
  if (settled === null && data && data.status !== 'pending') setSettled(changes)
  return data?.summary ?? null
}

function titleOf(t: Translate, { scene, topic }: LiveCall, name: string | null): string {
  if (scene !== INTERVIEW_SCENE) return name ? t('live.card.title', { name }) : t('live.card.titleNoName')
  const title = name ? t('live.card.interviewTitle', { name }) : t('live.card.interviewTitleNoName')
  return topic ? `${title} · ${topic}` : title
}

export function LiveCallMessageCard({ call, conversationId, authorId }: Slots['LiveCallMessageCard']) {
  const t = useTranslate()
  const [recordsOpen, setRecordsOpen] = useState(false)
  const members = useConversation(conversationId)?.members ?? []
  const name = useParticipants(
    ({ byId }) => [authorId, ...members].map((id) => byId[id]).find((each) => each?.kind === 'agent')?.name ?? null,
  )
  const summaryLine = useCallSummaryLine(call, conversationId)
  const isInterview = call.scene === INTERVIEW_SCENE
  const continuedBy = useConversationCalls(conversationId)?.find(({ id }) => id === call.id)?.continuedBy
  useEffect(() => void (isInterview && useConversationCalls.ensure(conversationId)), [isInterview, conversationId])

  const [title, tone] = [titleOf(t, call, name), CALL_OUTCOME_TONES[liveCallOutcome(call)]]
  const status = [
    isInterview && call.pack?.label,
    callOutcomeText(t, call, name),
    liveBillingLabel(call.billing, t),
    call.turnCount && t('live.card.turns', { n: call.turnCount }),
  ]

  return (
    <div className="kv-call-message">
      <header>
        <span className={`kv-tile kv-tone-${tone ?? 'gray'}`}>{isInterview ? <IconList /> : <IconPhone />}</span>
        <div>
          <p>
            <b className="kv-cut" title={call.topic && title}>
              {title}
            </b>
            {interviewDraftFlags(call).resumed && (
              <Badge tone="purple" compact>
                {t('live.resume.tag')}
              </Badge>
            )}
            {isInterview && continuedBy && (
              <Badge tone="gray" compact>
                {t('live.call.continued')}
              </Badge>
            )}
          </p>
          <small data-call-tone={tone}>{dotted(...status)}</small>
        </div>
        <Button size="small" onClick={() => setRecordsOpen(true)}>
          {t('live.card.transcript')}
        </Button>
      </header>
      {summaryLine && (
        <p className="kv-call-clamp" style={cssVars({ lines: 2 })}>
          {summaryLine}
        </p>
      )}
      {isInterview && (
        <InterviewActions
          call={call}
          conversationId={conversationId}
          name={name ?? ''}
          continued={Boolean(continuedBy)}
        />
      )}
      <LiveHandoffSummaryList call={call} name={name ?? ''} />
      {recordsOpen && (
        <CallRecordsDialog
          call={call}
          name={name ?? t('live.reason.agentFallback')}
          onClose={() => setRecordsOpen(false)}
        />
      )}
    </div>
  )
}
