import { headsDepartment, whyNoHead } from '../company/departments'
import { flagsOf } from '../company/flags'
import { isManager } from '../http/membership'
import type { Call } from '../http/route'
import { pairId } from '../ids'
import type { TodoEntry } from '../inbox/todo'
import { fromNow } from '../time'
import { computersOf, OUTAGE_MS, staffOn } from './computers'

/** For owners and admins, and for the heads over those who work on it. Each outage is an entry of its own. */
export function offlineTodos(call: Call): TodoEntry[] {
  if (!flagsOf(call, call.company.id).kovra_computer_offline_notice) return []
  const reported = fromNow(-OUTAGE_MS * call.settings.pace)
  return computersOf(call, call.company.id).flatMap((computer) => {
    const { id, name, offlineSince } = computer
    if (!offlineSince || offlineSince > reported) return []
    const own = staffOn(call, computer).filter(
      ({ departmentId }) => isManager(call.member) || headsDepartment(call, call.member, departmentId),
    )
    const [first] = own
    if (!first && !isManager(call.member)) return []
    return [
      {
        key: pairId('computer', id, offlineSince),
        kind: 'computer_offline',
        title: name,
        createdAt: offlineSince,
        dismissable: true,
        agent: first ? { id: first.id, name: first.name } : null,
        ref: {
          employees: own.map((employee) => employee.name).join('、'),
          noHead: first ? whyNoHead(call, first.departmentId) : null,
        },
      },
    ]
  })
}
