import { useEffect, useState } from 'react'
import type { Message } from '@/core/chat/message'
import { formatMoment } from '@/core/format/time'
import { useBaseTranslate } from '@/core/i18n'

/** Nearly every message arrives sooner, and none of those should flicker. */
const LATE_AFTER_MS = 1000

const patienceFor = ({ createdAt = '' }: Message) =>
  Math.min(Date.parse(createdAt) + LATE_AFTER_MS - Date.now(), LATE_AFTER_MS)

/** When a message was sent, or that it is still on its way. */
export const SentTime = ({ msg }: { msg: Message }) => (msg.pending ? <OnItsWay msg={msg} /> : <Time msg={msg} />)

const Time = ({ msg: { createdAt, at } }: { msg: Message }) => (
  <time dateTime={createdAt} title={createdAt && formatMoment(createdAt)}>
    {at}
  </time>
)

function OnItsWay({ msg }: { msg: Message }) {
  const t = useBaseTranslate()
  const [late, setLate] = useState(() => patienceFor(msg) <= 0)
  useEffect(() => {
    const timer = setTimeout(setLate, patienceFor(msg), true)
    return () => clearTimeout(timer)
  }, [msg])
  return late ? <span className="kv-msg-late">{t('email.sending')}</span> : <Time msg={msg} />
}
