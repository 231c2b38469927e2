import { type ComponentType, useEffect } from 'react'
import type { ApiWhisperMessage } from '@/core/api/chat/whispers'
import { normalizeMessage } from '@/core/chat/message'
import { splitLines } from '@/core/format/excerpts'
import { useParticipants } from '@/core/stores/participants'
import { useWhispers } from '@/core/stores/whispers'
import { isBlank } from '@/core/text/invisible'
import { splitCodeBlocks, tokenizeMessageText } from '@/core/text/tokens'
import { Avatar } from '@/ui/avatars/avatar'
import { CodeBlock } from '@/ui/markdown/code-block'
import { VerbatimText } from '@/ui/markdown/verbatim-text'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { SystemRow } from '../render/system/system-row'
import { TokenizedText } from './tokenized-text'

// Beyond these, drawing a message's lines and chips would hold up the page.
const LONGEST_BODY = 20_000
const MOST_PIECES = 600

interface WhisperMessagesProps {
  threadId: string
  emptyText: string
  Row: ComponentType<{ message: ApiWhisperMessage }>
}

/** Fetches a thread's messages, and shows them or what became of the request. */
export function WhisperMessages({ threadId, emptyText, Row }: WhisperMessagesProps) {
  const messages = useWhispers(({ byId }) => byId[threadId])
  const error = useWhispers(({ errors }) => errors[threadId])
  const loadMessages = useWhispers((whispers) => whispers.loadMessages)
  useEffect(() => void loadMessages(threadId), [threadId, loadMessages])

  const failed = error && <LoadFailed error={error} onRetry={() => loadMessages(threadId)} />
  if (!messages) return failed || <Skeleton />
  if (!messages.length) return <EmptyState>{emptyText}</EmptyState>
  // Of a thread that was never fetched, what has been heard since stands here alone.
  return (
    <>
      {failed}
      {messages.map((message) => (
        <Row key={message.id} message={message} />
      ))}
    </>
  )
}

export function WhisperMessageRow({ message, avatarSize = 32 }: { message: ApiWhisperMessage; avatarSize?: number }) {
  const author = useParticipants(({ byId }) => byId[message.authorId])
  const shown = normalizeMessage({ ...message, tool: undefined })
  if (shown.kind === 'system') return <SystemRow msg={shown} />
  if (!author || shown.kind === 'tool' || isBlank(shown.body)) return null
  return (
    <article className="kv-msg kv-whisper-msg">
      <Avatar p={author} size={avatarSize} showStatus={false} />
      <div className="kv-msg-main">
        <div className="kv-msg-head">
          <b className="kv-cut">{author.name}</b>
          <time dateTime={shown.createdAt}>{shown.at}</time>
        </div>
        <WhisperMessageBody body={shown.body} />
      </div>
    </article>
  )
}

export const MobileWhisperMessage = ({ message }: { message: ApiWhisperMessage }) => (
  <WhisperMessageRow message={message} avatarSize={28} />
)

const isTooMuch = (body: string) =>
  body.length > LONGEST_BODY || splitLines(body).length + tokenizeMessageText(body).length > MOST_PIECES

function WhisperMessageBody({ body }: { body: string }) {
  if (isTooMuch(body)) {
    return (
      <div className="kv-bubble">
        <VerbatimText text={body} />
      </div>
    )
  }
  return (
    <div className="kv-bubble">
      {splitCodeBlocks(body).map((segment, place) =>
        segment.kind === 'code-block' ? (
          <CodeBlock key={place} lang={segment.lang} code={segment.code} />
        ) : (
          <Prose key={place} text={segment.text} />
        ),
      )}
    </div>
  )
}

// The breaks at its ends only set it apart from a code block.
const Prose = ({ text }: { text: string }) => (
  <div>
    {splitLines(text.replace(/^\r?\n|\r?\n$/g, '')).map((line, place) => (
      <p key={place} className="kv-whisper-line">
        <TokenizedText body={line} />
      </p>
    ))}
  </div>
)
