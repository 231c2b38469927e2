import { type MouseEvent, useState } from 'react'
import type { Message } from '@/core/chat/message'
import type { Reaction } from '@/core/chat/reactions'
import { toggleReactionOptimistic } from '@/core/chat/toggle-reaction'
import { useTranslate } from '@/core/i18n'
import { EmojiGlyph } from '@/ui/emoji/emoji-glyph'
import { deferred } from './deferred'
import { leaveFocusWithRow } from './row-focus'
import { useHoverAnchor } from './use-hover-anchor'
import './reactions.css'

const ReactionNamesTooltip = deferred(async () => (await import('./hover-cards')).ReactionNamesTooltip)

/** An emoji that comes twice keeps the place of its first entry and the data of its last. */
export function MessageReactions({ msg: { id, reactions } }: { msg: Message }) {
  if (!reactions?.length) return null
  const byEmoji = new Map(reactions.map((reaction) => [reaction.emoji, reaction]))
  return (
    <div className="kv-reactions">
      {[...byEmoji].map(([emoji, reaction]) => (
        <ReactionChip key={emoji} messageId={id} reaction={reaction} />
      ))}
    </div>
  )
}

function ReactionChip({ messageId, reaction }: { messageId: string; reaction: Reaction }) {
  const { emoji, count, mine = false } = reaction
  const { anchor, trigger, hide } = useHoverAnchor()
  const { burst, replay } = useBurst()

  function toggle({ currentTarget }: MouseEvent<HTMLElement>) {
    if (!mine) replay()
    else if (count === 1) leaveFocusWithRow(currentTarget)
    void toggleReactionOptimistic(messageId, emoji)
  }

  return (
    <>
      <button type="button" className="kv-reaction" aria-pressed={mine} onClick={toggle} {...trigger}>
        <EmojiGlyph emoji={emoji} size={14} /> {count}
        {burst}
      </button>
      {anchor && <ReactionNamesTooltip reaction={reaction} anchor={anchor} onClose={hide} />}
    </>
  )
}

export function QuickReactionButton({ messageId, emoji }: { messageId: string; emoji: string }) {
  const label = useTranslate()('msgview.react', { emoji })
  const { burst, replay } = useBurst()

  function react({ detail: clicks }: MouseEvent) {
    // The second click of a double click would land on the emoji that has moved up.
    if (clicks > 1) return
    replay()
    void toggleReactionOptimistic(messageId, emoji)
  }

  return (
    <button type="button" title={label} aria-label={label} onClick={react}>
      <EmojiGlyph emoji={emoji} size={16} />
      {burst}
    </button>
  )
}

function useBurst() {
  const [plays, setPlays] = useState(0)
  return { burst: plays > 0 && <ReactionBurst key={plays} />, replay: () => setPlays(plays + 1) }
}

const ReactionBurst = () => (
  <span className="reaction-burst" aria-hidden>
    <i />
    <i />
    <i />
    <i />
  </span>
)
