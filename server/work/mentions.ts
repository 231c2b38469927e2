import { mentionedIds } from '@/core/rules/work/card-text'
import { mayUse } from '../company/access'
import { employeeOf, participantsFor } from '../company/participants'
import { seesCard } from '../company/project-access'
import { askEmployees } from '../employees/turns'
import { memberOf } from '../http/membership'
import type { Call } from '../http/route'
import { directChat, postMessage } from '../messaging/post'
import type { CardRecord } from './records'
import { wake, workerOf } from './work-items'

export const mentionsIn = (call: Call, ...texts: (string | null)[]) =>
  mentionedIds(texts.join('\n'), participantsFor(call, call.member))

function mayHear(call: Call, card: CardRecord, id: string): boolean {
  const employee = employeeOf(call, card.companyId, id)
  if (employee) return mayUse(call, call.member, employee)
  const member = memberOf(call, card.companyId, id)
  return id !== call.user.id && member !== undefined && seesCard(call, member, card)
}

/**
 * Whoever is mentioned on a card hears of it in their chat with the writer. The employee who does the card's work goes
 * on with it instead, and work that is paused or has ended wakes nobody.
 */
export function tellMentioned(call: Call, card: CardRecord, text: string, ids: readonly string[]): void {
  for (const id of ids.filter((each) => mayHear(call, card, each))) {
    const item = call.db.workItems.get(card.workItemId)
    const isAboutWork = item && (item.paused || item.endedAt || workerOf(call, item)?.id === id)
    if (isAboutWork && call.db.employees.get(id)) wake(call, item, ['queued', 'ready', 'blocked', 'reviewing'])
    else {
      const chat = directChat(call, card.companyId, call.user.id, id)
      askEmployees(call, chat, postMessage(call, chat, { authorId: call.user.id, body: `${text}\n\n${card.id}` }))
    }
  }
}
