import { useState } from 'react'
import type { CallRecord, LiveCall } from '@/core/api/live/live-calls'
import { useTranslate } from '@/core/i18n'
import { usePagedResource } from '@/core/paged-resource'
import { callDurationText, INTERVIEW_SCENE, liveCallOutcome } from '@/core/rules/live/live-call'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { IconArrowLeft, IconChevronRight, IconPhone } from '@/ui/icons'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { liveApi } from '../live-api'
import { CALL_HISTORY_PAGE_SIZE } from '../stores'
import { handoffsOf, LiveHandoffSummaryList } from './call-handoff-list'
import { CALL_OUTCOME_TONES, callOutcomeText, mayHaveSummary, useCallTimeFormatter } from './call-words'
import { PageEnd } from './page-end'
import { CallSummaryLoader } from './summary'
import { CallTranscriptList } from './transcript'

interface DialogProps {
  name: string
  onClose(): void
}

export function CallRecordsDialog({ call, name, onClose }: DialogProps & { call: LiveCall }) {
  const t = useTranslate()
  const [earlier, setEarlier] = useState(false)
  const { resumedFrom } = call
  const shownId = (earlier && resumedFrom) || call.id
  return (
    <ModalDialog
      title={earlier ? t('live.resume.prevTitle') : t('live.tx.title', { name })}
      width={560}
      focusableBody
      onClose={onClose}
    >
      <div className="kv-call-records">
        {resumedFrom && (
          <Button size="small" icon={earlier && <IconArrowLeft />} onClick={() => setEarlier(!earlier)}>
            {t(earlier ? 'live.resume.thisRecords' : 'live.resume.prevRecords')}
            {!earlier && <IconChevronRight />}
          </Button>
        )}
        {!earlier && <CallSummaryLoader key={call.state} call={call} name={name} />}
        {!earlier && handoffsOf(call).length > 0 && (
          <section>
            <h3>{t('live.handoff.summaryTitle')}</h3>
            <LiveHandoffSummaryList call={call} name={name} />
          </section>
        )}
        <CallTranscriptList key={shownId} callId={shownId} name={name} startedBy={call.startedBy} />
      </div>
    </ModalDialog>
  )
}

export function CallHistoryDialog({ conversationId, name, onClose }: DialogProps & { conversationId: string }) {
  const t = useTranslate()
  const formatTime = useCallTimeFormatter()
  const [view, setView] = useState<{ call: CallRecord; open: boolean } | null>(null)
  const open = view?.open ? view.call : null
  const pages = usePagedResource<CallRecord[]>(
    'calls',
    async (page) =>
      (await liveApi.list(conversationId, { limit: CALL_HISTORY_PAGE_SIZE, before: page?.at(-1)?.startedAt })).calls,
    (page) => page.length >= CALL_HISTORY_PAGE_SIZE,
  )

  return (
    <ModalDialog title={t(open ? 'live.tx.title' : 'live.historyTitle', { name })} width={560} onClose={onClose}>
      {open ? (
        <div key="call" className="kv-call-records">
          <div className="kv-actions">
            <Button
              autoFocus
              size="small"
              icon={<IconArrowLeft />}
              onClick={() => setView({ call: open, open: false })}
            >
              {t('live.back')}
            </Button>
            <p className="kv-hint">
              {t('live.tx.meta', { time: formatTime(open.startedAt), duration: callDurationText(open.durationMs, t) })}
            </p>
          </div>
          {mayHaveSummary(open) && <CallSummaryLoader call={open} name={name} />}
          <CallTranscriptList callId={open.id} name={name} startedBy={open.startedBy} />
        </div>
      ) : (
        <div key="list" className="kv-call-records">
          <ul>
            {pages.data?.flat().map((call) => (
              <HistoryRow
                key={call.id}
                call={call}
                name={name}
                focused={call === view?.call}
                onOpen={() => setView({ call, open: true })}
              />
            ))}
          </ul>
          <PageEnd pages={pages} empty={t('live.historyEmpty')} failed={t('live.historyLoadFailed')} />
        </div>
      )}
    </ModalDialog>
  )
}

function HistoryRow({
  call,
  name,
  focused,
  onOpen,
}: {
  call: CallRecord
  name: string
  focused: boolean
  onOpen(): void
}) {
  const t = useTranslate()
  const formatTime = useCallTimeFormatter()
  const isInterview = call.scene === INTERVIEW_SCENE
  const topic = isInterview && call.interview?.topic?.trim()
  return (
    <li>
      {/* biome-ignore lint/a11y/noAutofocus: coming back from a call, the focus returns to its row */}
      <button type="button" className="kv-row kv-call-row" autoFocus={focused} onClick={onOpen}>
        <span className="kv-tile kv-tone-gray">
          <IconPhone />
        </span>
        <span>
          <b>
            {formatTime(call.startedAt)}{' '}
            {isInterview && (
              <Badge tone="purple" compact>
                {t('live.historyInterview')}
              </Badge>
            )}
          </b>
          {topic && <span className="kv-cut">{topic}</span>}
          <small data-call-tone={CALL_OUTCOME_TONES[liveCallOutcome(call)]}>{callOutcomeText(t, call, name)}</small>
        </span>
        <IconChevronRight />
      </button>
    </li>
  )
}
