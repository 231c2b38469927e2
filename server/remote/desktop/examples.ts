import type { App } from '../../app'
import { grantAccess } from '../../company/access'
import { found } from '../../http/refusal'
import { computers, employees, people } from '../../seed/handles'
import type { Examples } from '../../seed/layers'
import { DAY, fromNow, HOUR, now } from '../../time'
import { setRuntime } from '../records'
import { findWorkplace } from '../workplace'
import { desktopOf } from './control'
import type { DesktopRecord } from './records'

const employeeOf = ({ db }: App, { id }: { id: string }) => found(db.employees.get(id), id)

function workplaceFor(app: App, handle: { id: string }) {
  const { id, companyId, config } = employeeOf(app, handle)
  return found(findWorkplace(app, companyId, config.computerId ?? '', id), id)
}

const setDesktop = (app: App, handle: { id: string }, state: Partial<DesktopRecord>) =>
  app.db.desktops.put({ ...desktopOf(app, workplaceFor(app, handle)), ...state })

function addTurns(app: App, handle: { id: string }, count: number): void {
  const { id: employeeId, companyId } = employeeOf(app, handle)
  for (let turn = 1; turn <= count; turn++) {
    const every = (nth: number) => Number(turn % nth === 0)
    app.db.computerTurns.put({
      id: `ct-${employeeId}-${turn}`,
      companyId,
      employeeId,
      at: fromNow(-HOUR - (turn - 1) * (DAY / 2)),
      counts: {
        level1: 3 + (turn % 4),
        level2: 1 + (turn % 3),
        level3: 2 * every(3),
        screenshots: 1 + 4 * every(3),
        checksPassed: 2,
        checksFailed: every(5),
        unknown: every(9),
        refused: every(6),
        handbacks: every(4),
      },
    })
  }
}

export const examples: Examples = {
  base(app) {
    setDesktop(app, employees.care, { attention: true })
    setDesktop(app, employees.bookkeeper, { controllerUserId: people.admin.id, epoch: 1, changedAt: now() })
    setDesktop(app, employees.steward, { unused: true })
    const photographer = { type: 'user', id: people.photographer.id } as const
    const terms = { right: 'control', appId: 'notes', grantedBy: people.owner.id } as const
    grantAccess(app, employeeOf(app, employees.care), photographer, terms)
    setRuntime(app, computers.vmGuest, { direct: false, relay: false })
    addTurns(app, employees.writer, 12)
  },
  harbor: (app) => addTurns(app, employees.english, 7),
}
