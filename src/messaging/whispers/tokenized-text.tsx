import { Fragment, type ReactNode } from 'react'
import { useParticipants } from '@/core/stores/participants'
import { safeHref } from '@/core/text/safe-href'
import { type MessageToken, tokenizeMessageText } from '@/core/text/tokens'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { EmojiGlyph } from '@/ui/emoji/emoji-glyph'
import { IdReference } from '@/ui/markdown/reference-chips'
import '../render/references/register-chips'

/** One line of a message, drawn without markdown. */
export function TokenizedText({ body }: { body: string }): ReactNode {
  return tokenizeMessageText(body).map((token, place) => <Fragment key={place}>{drawToken(token)}</Fragment>)
}

function drawToken(token: MessageToken): ReactNode {
  switch (token.kind) {
    case 'text':
      return token.value
    case 'bold':
      return <strong>{token.value}</strong>
    case 'code':
      return <code className="kv-inline-code">{token.value}</code>
    case 'emoji':
      return <EmojiGlyph emoji={token.value} size={16} />
    case 'skype':
      return <AnimatedEmoji name={token.name} size={18} />
    case 'msgref':
      return `#${token.n}`
    case 'mention':
      return <Mention id={token.id} />
    case 'link':
      return (
        <a href={safeHref(token.url) ?? undefined} target="_blank" rel="noopener noreferrer">
          {token.text}
        </a>
      )
    default:
      return <IdReference kind={token.kind} id={token.id} />
  }
}

function Mention({ id }: { id: string }) {
  const name = useParticipants(({ byId }) => byId[id]?.name)
  return <span className="kv-mention">@{name ?? id}</span>
}
