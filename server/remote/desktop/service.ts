// The "rfb" kind of channel, and who is looking at a desktop.
import type { App } from '../../app'
import { Refusal } from '../../http/refusal'
import type { Call } from '../../http/route'
import { inMemory } from '../../memory'
import { SECOND } from '../../time'
import { relayOf } from '../roads'
import { type Service, sessionsAt } from '../sessions'
import type { Workplace } from '../workplace'
import { controllerOf, noteInput } from './control'
import { runningDisplay } from './displays'
import { Gate } from './gate'

const MAX_WATCHERS = 5
const WATCHING_LASTS_MS = 10 * SECOND

interface Viewing {
  gates: Set<Gate>
  showsOnly(appId: string): boolean
}

export const service: Service<Viewing> = {
  kind: 'rfb',
  base: '/kovra/desktops/:id',
  allows: ({ appId }, { detail }) => !appId || detail.showsOnly(appId),
  serve(app, link, session) {
    const { workplace, detail } = session
    const display = runningDisplay(app, workplace)
    if (!display) return link.close()
    const gate = new Gate(link, display.screen, {
      mayControl: () => session.mode === 'control' && controllerOf(app, workplace) === session.userId,
      onInput: () => noteInput(app, workplace),
    })
    detail.gates.add(gate)
    link.onClose(() => detail.gates.delete(gate))
    link.onMessage = (message) => (typeof message === 'string' ? link.close() : gate.receive(message))
  },
}

export const relay = relayOf(service)

export function turnOthersToView(app: App, workplace: Workplace): void {
  for (const session of sessionsAt(app, service, workplace)) {
    if (session.userId === controllerOf(app, workplace)) continue
    session.mode = 'view'
    for (const gate of session.detail.gates) gate.letGo()
  }
}

/** By workplace: when each person last said that they are watching. */
const watching = inMemory(() => new Map<string, Map<string, number>>())

export function noteWatching(call: Call, { key }: Workplace): void {
  watching(call).set(key, (watching(call).get(key) ?? new Map()).set(call.user.id, Date.now()))
}

export const otherWatchers = (call: Call, { key }: Workplace): string[] =>
  [...(watching(call).get(key) ?? [])].flatMap(([userId, at]) =>
    userId !== call.user.id && Date.now() - at < WATCHING_LASTS_MS ? userId : [],
  )

export const connectedPeople = (app: App, workplace: Workplace): string[] =>
  sessionsAt(app, service, workplace).flatMap(({ userId, links }) => (links.size ? userId : []))

export function requireRoomToWatch(call: Call, workplace: Workplace): void {
  const others = new Set([...otherWatchers(call, workplace), ...connectedPeople(call, workplace)])
  others.delete(call.user.id)
  if (others.size >= MAX_WATCHERS) throw new Refusal(429, 'desktop_watchers_full')
}
