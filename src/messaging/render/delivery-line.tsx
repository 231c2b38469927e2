import type { MouseEvent } from 'react'
import type { Message } from '@/core/chat/message'
import { useBaseTranslate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { IconWarning } from '@/ui/icons'
import { MESSAGE_ACTIONS, type MessageAction } from './message-actions'
import { leaveFocusWithRow } from './row-focus'

const { retry, discard } = MESSAGE_ACTIONS

export function DeliveryLine({ msg }: { msg: Message }) {
  const t = useBaseTranslate()
  const press = (action: MessageAction) => (event: MouseEvent<HTMLElement>) => {
    event.stopPropagation()
    leaveFocusWithRow(event.currentTarget)
    action.run(msg)
  }
  return (
    <div className="kv-undelivered" data-unconfirmed={msg.unconfirmed || undefined}>
      <IconWarning />
      <span role="alert">
        {dotted(t(msg.unconfirmed ? 'chat.deliveryUnconfirmed' : 'chat.failedToSend'), msg.refusal)}
      </span>
      <button type="button" onClick={press(retry)}>
        {t(retry.label)}
      </button>
      ·
      <button type="button" onClick={press(discard)}>
        {t('chat.dismiss')}
      </button>
    </div>
  )
}
