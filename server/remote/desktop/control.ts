// Who controls a desktop.
//
// 1. One person at most; the employee otherwise.
// 2. Every change raises the epoch, and turns the sessions of whoever lost control to view.
// 3. Control ends after 30 minutes without input, with the right to it, and when the person signs out where they took it.
//    A closed page or a lost line leaves it, so that the person can go on.
import type { DesktopControl, DesktopControlAction, DesktopState } from '@/core/api/computers/desktops'
import type { SessionRecord } from '../../account/records'
import type { App } from '../../app'
import { Hook } from '../../hooks'
import { identify } from '../../http/identity'
import { memberOf } from '../../http/membership'
import { conflict, forbidden } from '../../http/refusal'
import type { Call } from '../../http/route'
import { inMemory } from '../../memory'
import { MINUTE, now } from '../../time'
import { type DesktopRight, findWorkplace, rightAt, type Workplace } from '../workplace'
import type { DesktopRecord } from './records'

export const IDLE_HAND_BACK_MS = 30 * MINUTE

/** Runs once the change is saved. */
export const onControlChanged = new Hook<(app: App, workplace: Workplace) => void>()

const lastInput = inMemory(() => new Map<string, number>())

export const desktopOf = ({ db }: App, { key, computer }: Workplace): DesktopRecord =>
  db.desktops.get(key) ?? { id: key, companyId: computer.companyId, controllerUserId: null, epoch: 0 }

export const controllerOf = (app: App, workplace: Workplace) => desktopOf(app, workplace).controllerUserId

/** The controller has typed or pointed. */
export function noteInput(app: App, { key }: Workplace): void {
  lastInput(app).set(key, Date.now())
}

export const toControl = ({ controllerUserId, epoch }: DesktopRecord): DesktopControl =>
  controllerUserId ? { controller: 'human', controllerUserId, epoch } : { controller: 'agent', epoch }

function giveControl(
  app: App,
  workplace: Workplace,
  signIn: SessionRecord | null,
  lastChange?: DesktopState['lastChange'],
): DesktopRecord {
  const before = desktopOf(app, workplace)
  const controller = { controllerUserId: signIn?.userId ?? null, signInId: signIn?.id }
  app.store.afterSave(() => onControlChanged.run(app, workplace))
  return app.db.desktops.put({ ...before, ...controller, lastChange, epoch: before.epoch + 1, changedAt: now() })
}

export function changeControl(
  call: Call,
  workplace: Workplace & { right: DesktopRight },
  action: DesktopControlAction,
): DesktopRecord {
  const desktop = desktopOf(call, workplace)
  const { id: userId, name: byName } = call.user
  const holder = desktop.controllerUserId
  const { mode } = workplace.right

  if (action === 'release') {
    if (holder !== userId && mode !== 'admin') throw conflict('desktop_not_controlled_by_you')
    return holder ? giveControl(call, workplace, null, { reason: 'released', byName }) : desktop
  }
  if (mode === 'view' || (action === 'take_over' && mode !== 'admin')) throw forbidden('desktop_control_forbidden')
  if (holder === userId) return desktop
  if (holder && action === 'take') throw conflict('A colleague controls this computer')
  return giveControl(call, workplace, call.session, { reason: 'taken_over', byName })
}

export function endLapsedControl(app: App, time = Date.now()): void {
  for (const desktop of app.db.desktops.all()) {
    const { id, companyId, controllerUserId, signInId, changedAt = '' } = desktop
    if (!controllerUserId) continue
    const [computerId = '', employeeId] = id.split(':')
    const place = findWorkplace(app, companyId, computerId, employeeId)
    // Somebody may work by now on what was a spare computer.
    const workplace = place?.key === id ? place : undefined
    const isSignedIn = !signInId || identify(app, signInId)
    const member = isSignedIn && memberOf(app, companyId, controllerUserId)
    const right = workplace && member && rightAt(app, member, workplace)
    const isIdle = time - Math.max(Date.parse(changedAt), lastInput(app).get(id) ?? 0) >= IDLE_HAND_BACK_MS
    if (right && right.mode !== 'view' && !isIdle) continue
    app.store.write(() =>
      workplace
        ? giveControl(app, workplace, null, isIdle ? { reason: 'idle' } : undefined)
        : app.db.desktops.remove(desktop),
    )
  }
}
