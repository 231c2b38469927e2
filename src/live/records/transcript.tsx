import type { CallTranscriptTurn } from '@/core/api/live/live-calls'
import { useTranslate } from '@/core/i18n'
import { usePagedResource } from '@/core/paged-resource'
import { useUserId } from '@/core/session/session'
import { useParticipants } from '@/core/stores/participants'
import { Badge } from '@/ui/badge'
import { liveApi } from '../live-api'
import { useCallTimeFormatter } from './call-words'
import { PageEnd } from './page-end'

const TRANSCRIPT_PAGE_SIZE = 100

interface CallTranscriptListProps {
  callId: string
  /** The employee's. */
  name: string
  startedBy: string | undefined
}

/** Give it the call's id as its key: it loads one call. */
export function CallTranscriptList({ callId, name, startedBy }: CallTranscriptListProps) {
  const t = useTranslate()
  const pages = usePagedResource<CallTranscriptTurn[]>(
    'turns',
    async (page) =>
      (await liveApi.transcript(callId, { afterSeq: page?.at(-1)?.seq, limit: TRANSCRIPT_PAGE_SIZE })).turns,
    (page) => page.length >= TRANSCRIPT_PAGE_SIZE,
  )
  const caller = useCallerName(startedBy)
  return (
    <>
      <p className="kv-hint">{t('live.tx.textOnly')}</p>
      <ol className="kv-call-turns">
        {pages.data?.flat().map((turn) => (
          <Turn key={turn.seq} turn={turn} speakerName={turn.speaker === 'user' ? caller : name} />
        ))}
      </ol>
      <PageEnd pages={pages} empty={t('live.tx.empty')} failed={t('live.tx.loadFailed')} />
    </>
  )
}

/** Colleagues in a group may read the call of somebody else. */
function useCallerName(startedBy: string | undefined): string {
  const t = useTranslate()
  const isOwn = useUserId() === startedBy
  const colleague = useParticipants(({ byId }) => byId[startedBy ?? '']?.name)
  return isOwn || !startedBy ? t('live.you') : (colleague ?? t('live.req.someone'))
}

function Turn({ turn, speakerName }: { turn: CallTranscriptTurn; speakerName: string }) {
  const { speaker, kind, text, revised, at } = turn
  const t = useTranslate()
  const formatTime = useCallTimeFormatter()
  if (speaker === 'system' || kind === 'note') return <li className="kv-hint">{text}</li>
  return (
    <li>
      <header>
        <b data-call-tone={speaker === 'agent' ? 'green' : undefined}>{speakerName}</b>
        <Badge tone={kind === 'typed' ? 'blue' : 'gray'} compact>
          {t(kind === 'typed' ? 'live.tx.typed' : 'live.tx.speech')}
        </Badge>
        {revised && (
          <Badge tone="amber" compact>
            {t('live.tx.revised')}
          </Badge>
        )}
        <time dateTime={at}>{formatTime(at)}</time>
      </header>
      <p>{text}</p>
    </li>
  )
}
