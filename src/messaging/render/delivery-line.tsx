import type { Message } from '@/core/chat/message'
import { useBaseTranslate } from '@/core/i18n'
import { IconWarning } from '@/ui/icons'
import { MESSAGE_ACTIONS } from './message-actions'

const { retry, discard } = MESSAGE_ACTIONS

export function DeliveryLine({ msg }: { msg: Message }) {
  const t = useBaseTranslate()
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: it only keeps its buttons' clicks from the row
    <div className="kv-undelivered" role="alert" onClick={(event) => event.stopPropagation()}>
      <IconWarning />
      {t(msg.unconfirmed ? 'chat.deliveryUnconfirmed' : 'chat.failedToSend')}
      <button type="button" onClick={() => retry.run(msg)}>
        {t(retry.label)}
      </button>
      ·
      <button type="button" onClick={() => discard.run(msg)}>
        {t('chat.dismiss')}
      </button>
    </div>
  )
}
