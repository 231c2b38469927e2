import { gistOf, type Message } from '@/core/chat/message'
import { hasReacted } from '@/core/chat/reactions'
import { toggleReactionOptimistic } from '@/core/chat/toggle-reaction'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { IconWorkPlus } from '@/ui/icons'
import type { Point } from '@/ui/layers/placement'
import { isStored, mobileMessageActions } from './message-actions'
import { TapbackMenu } from './tapback-menu'

interface MessageMenuProps {
  message: Message
  anchor: Point
  onMakeWork(): void
  onClose(): void
}

export function MessageMenu({ message, onMakeWork, ...menu }: MessageMenuProps) {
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
