import { useMemo } from 'react'
import { messageAttachments } from '@/core/chat/attachments'
import { HOSTED_CARD_FIELDS, type Message } from '@/core/chat/message'
import { entityRefKey } from '@/core/text/entity-ids'
import { messageEntityRefs } from '@/core/text/tokens'
import { firstUrlInText } from '@/core/text/urls'
import { cssVars } from '@/ui/css-vars'
import { MarkdownBody } from '@/ui/markdown/markdown-body'
import { MessageAttachments } from './attachments'
import { deferred } from './deferred'
import { LinkPreviewCard } from './link-preview-card'
import { ToolCallChip } from './tool-call-chip'

const PollBubble = deferred(
  async () => (await import('./poll-bubble')).PollBubble,
  ({ msg }) =>
    msg.poll && (
      <div className="kv-poll-stand-in" style={cssVars({ options: msg.poll.options.length })}>
        {msg.poll.question}
      </div>
    ),
)
const ArtifactCard = deferred(
  async () => (await import('./references/artifact-cards')).ArtifactCard,
  () => <div className="kv-artifact" />,
)
const HostedCards = deferred(async () => (await import('./hosted-cards')).HostedCards)

/** Each asks the server for its record. Further references keep their chips in the text. */
const MOST_CARDS = 12

/** What a message carries, from top to bottom. */
export function MessageContent({ msg }: { msg: Message }) {
  const { kind, body, tool, conversationId, streaming } = msg
  const hasText = kind !== 'poll' && Boolean(body || streaming)
  // Half an address or half an id names nothing: their cards wait for the end of the text.
  const previewUrl = hasText && kind !== 'email' && !streaming ? firstUrlInText(body) : null
  const refs = useMemo(() => (streaming ? [] : messageEntityRefs({ body, tool })), [body, tool, streaming])

  return (
    <>
      {hasText && <MarkdownBody bubbles body={body} conversationId={conversationId} streaming={streaming} />}
      {previewUrl && <LinkPreviewCard key={previewUrl} url={previewUrl} />}
      {kind === 'poll' && <PollBubble msg={msg} />}
      {kind === 'tool' && <ToolCallChip msg={msg} />}
      {refs.slice(0, MOST_CARDS).map((ref) => (
        <ArtifactCard key={entityRefKey(ref)} {...ref} conversationId={conversationId} />
      ))}
      {messageAttachments(msg).length > 0 && <MessageAttachments msg={msg} />}
      {HOSTED_CARD_FIELDS.some((field) => msg[field]) && <HostedCards msg={msg} />}
    </>
  )
}
