import type { CallTranscriptTurn } from '@/core/api/live/live-calls'
import { useTranslate } from '@/core/i18n'
import { Badge } from '@/ui/badge'
import { liveApi } from '../live-api'
import { useCallTimeFormatter } from './call-words'
import { PageEnd } from './page-end'
import { usePages } from './use-pages'

export const TRANSCRIPT_PAGE_SIZE = 100

/** Give it the call's id as its key: it loads one call. */
export function CallTranscriptList({ callId, name }: { callId: string; name: string }) {
  const t = useTranslate()
  const pages = usePages<CallTranscriptTurn>(
    TRANSCRIPT_PAGE_SIZE,
    async (last) => (await liveApi.transcript(callId, { afterSeq: last?.seq, limit: TRANSCRIPT_PAGE_SIZE })).turns,
  )
  return (
    <>
      <p className="kv-hint">{t('live.tx.textOnly')}</p>
      <ol className="kv-call-turns">
        {pages.items.map((turn) => (
          <Turn key={turn.seq} turn={turn} name={name} />
        ))}
      </ol>
      <PageEnd pages={pages} empty={t('live.tx.empty')} failed={t('live.tx.loadFailed')} />
    </>
  )
}

function Turn({ turn: { speaker, kind, text, revised, at }, name }: { turn: CallTranscriptTurn; name: string }) {
  const t = useTranslate()
  const formatTime = useCallTimeFormatter()
  if (speaker === 'system' || kind === 'note') return <li className="kv-hint">{text}</li>
  return (
    <li>
      <header>
        <b data-call-tone={speaker === 'agent' ? 'green' : undefined}>{speaker === 'user' ? t('live.you') : name}</b>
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
