import { useState } from 'react'
import { gistOf, type Message } from '@/core/chat/message'
import { hasReacted } from '@/core/chat/reactions'
import { toggleReactionOptimistic } from '@/core/chat/toggle-reaction'
import { translateBase, useBaseTranslate, useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { IconWorkPlus } from '@/ui/icons'
import type { Point } from '@/ui/layers/placement'
import { useLongPress } from '@/ui/touch/long-press'
import type { BubbleProps } from '../page/message-list'
import { isStored, mobileMessageActions } from '../render/message-actions'
import { MemoMessageBubble } from '../render/message-bubble'
import { TapbackMenu } from './tapback-menu'

/** A message that answers a long press with its reactions and actions. */
export function MobileMessageItem(bubble: BubbleProps) {
  const [pressedAt, setPressedAt] = useState<Point | null>(null)
  const [makesWork, setMakesWork] = useState(false)
  // A file that is still on its way has nothing to offer.
  const press = useLongPress(
    (point) => mobileMessageActions(bubble.msg, translateBase).length > 0 && setPressedAt(point),
  )
  return (
    <>
      <div className="kv-phone-message" {...press}>
        <MemoMessageBubble {...bubble} delay={0} />
      </div>
      {pressedAt && (
        <MessageMenu
          message={bubble.msg}
          anchor={pressedAt}
          onMakeWork={() => setMakesWork(true)}
          onClose={() => setPressedAt(null)}
        />
      )}
      {makesWork && (
        <Slot name="WorkFromMessageDialog" props={{ message: bubble.msg, onClose: () => setMakesWork(false) }} />
      )}
    </>
  )
}

interface MessageMenuProps {
  message: Message
  anchor: Point
  onMakeWork(): void
  onClose(): void
}

function MessageMenu({ message, onMakeWork, ...menu }: MessageMenuProps) {
  const t = useBaseTranslate()
  const makeWork = { label: useTranslate()('wi.createTitle'), icon: <IconWorkPlus />, onSelect: onMakeWork }
  const { id, kind, reactions } = message
  // Notices and links to private threads draw no reactions.
  const takesReactions = isStored(message) && kind !== 'system' && kind !== 'whisper-link'
  return (
    <TapbackMenu
      {...menu}
      actions={[...mobileMessageActions(message, t), ...(takesReactions && gistOf(message) ? [makeWork] : [])]}
      isMine={(emoji) => hasReacted(reactions, emoji)}
      onReact={takesReactions ? (emoji) => toggleReactionOptimistic(id, emoji) : undefined}
    />
  )
}
