import type { Message } from '@/core/chat/message'
import { hasReacted } from '@/core/chat/reactions'
import { useBaseTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { REACTION_BAR_EMOJIS } from '@/core/text/emoticons'
import { MESSAGE_ACTIONS, type MessageAction } from './message-actions'
import { QuickReactionButton } from './reactions'

const QUICK_REACTION_COUNT = 5

export function ActionTray({ msg }: { msg: Message }) {
  const offered = REACTION_BAR_EMOJIS.filter((emoji) => !hasReacted(msg.reactions, emoji))
  return (
    <div className="kv-tray">
      {offered.slice(0, QUICK_REACTION_COUNT).map((emoji, place) => (
        // A pressed button takes the next emoji, and so keeps the focus.
        <QuickReactionButton key={place} messageId={msg.id} emoji={emoji} />
      ))}
      <ReplyButton msg={msg} />
      <ActionButton msg={msg} action={MESSAGE_ACTIONS.replyByEmail} />
      <Slot name="CreateWorkItemButton" props={{ message: msg }} />
    </div>
  )
}

function ReplyButton({ msg }: { msg: Message }) {
  const t = useBaseTranslate()
  return <ActionButton msg={msg} action={MESSAGE_ACTIONS.reply} spokenName={t('chat.replyToMessage')} />
}

function ActionButton({ msg, action, spokenName }: { msg: Message; action: MessageAction; spokenName?: string }) {
  const label = useBaseTranslate()(action.label)
  if (!action.offered(msg)) return null
  return (
    <button type="button" title={label} aria-label={spokenName ?? label} onClick={() => action.run(msg)}>
      <action.Icon />
    </button>
  )
}
