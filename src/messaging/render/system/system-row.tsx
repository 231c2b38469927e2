import type { ReactNode } from 'react'
import type { SystemMessageBody } from '@/core/api/chat/messages'
import type { Message } from '@/core/chat/message'
import { systemRowPreview } from '@/core/chat/preview'
import { useLocaleCode } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { parseLiveCallMessage } from '@/core/rules/live/live-call'
import { isString, parseJsonRecord } from '@/core/rules/values'
import { deferred } from '../deferred'
import { type RiseProps, rising } from '../rise'
import { MembershipLine } from './membership-line'
import './system-row.css'

const Notice = deferred(
  async () => (await import('./notice')).Notice,
  ({ text }) => <p className="kv-note kv-notice">{text}</p>,
)
const CalendarEventNotice = deferred(
  async () => (await import('./calendar-event-notice')).CalendarEventNotice,
  () => <p className="kv-system">&nbsp;</p>,
)

export function SystemRow({ msg, ...rise }: RiseProps & { msg: Message }) {
  const body = parseJsonRecord(msg.body)
  if (!body) return null
  return (
    <div id={`m-${msg.id}`} className="kv-system-row" {...rising(rise)}>
      {contentOf(msg, body)}
    </div>
  )
}

function contentOf(msg: Message, body: SystemMessageBody): ReactNode {
  const { conversationId, authorId } = msg
  const inOneLine = <SummaryLine body={msg.body} />
  switch (body.kind) {
    case 'live_call': {
      const call = parseLiveCallMessage(msg)
      return call && <Slot name="LiveCallMessageCard" props={{ call, conversationId, authorId }} fallback={inOneLine} />
    }
    case 'notice':
      return isString(body.text) && <Notice body={body} text={body.text} msg={msg} />
    case 'web_login':
    case 'web_login_done':
      return <Slot name="WebLoginMessage" props={{ payload: body }} fallback={inOneLine} />
    case 'calendar_event':
      return <CalendarEventNotice body={body} />
    default:
      return <MembershipLine body={body} />
  }
}

/** Stands for a card of another feature, in the words that the conversation list has for it. */
function SummaryLine({ body }: { body: string }) {
  useLocaleCode()
  return <p className="kv-system">{systemRowPreview(body, () => undefined)}</p>
}
