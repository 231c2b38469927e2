// What a computer's runtime calls. It has no session: it shows a pairing code once, and its key from then on.
import type { RuntimeKey } from '@/core/api/computers/runtime'
import { RUNTIME_REPORT_MS } from '@/core/rules/computers/pairing'
import type { App } from '../app'
import { Refusal } from '../http/refusal'
import { open } from '../http/route'
import { hashOf, newSecret } from '../ids'
import { inMemory } from '../memory'
import { LATEST_DAEMON_VERSION, setComputerStatus } from './computers'
import { redeemPairing } from './pairing'
import { platformEngine } from './platform-engine'

const SILENCE_MS = 3 * RUNTIME_REPORT_MS

const lastReports = inMemory(() => new Map<string, symbol>())

/** A runtime that is killed can't say so: its computer goes offline unless another report comes in time. */
function awaitReport(app: App, computer: { id: string }): void {
  const report = Symbol()
  lastReports(app).set(computer.id, report)
  app.timers.after(SILENCE_MS, () => {
    if (lastReports(app).get(computer.id) === report) app.store.write(() => setComputerStatus(app, computer, 'offline'))
  })
}

export function awaitReports(app: App): void {
  for (const computer of app.db.computers.all()) if (computer.keyHash) awaitReport(app, computer)
}

export const runtimeRoutes = [
  open('POST /runtime/pair', (call): RuntimeKey => {
    const { body } = call
    const engine = body.optionalText('engine', 40) ?? platformEngine.id
    const computer = redeemPairing(call, body.text('code'), {
      name: body.text('name', 80),
      os: body.oneOf('os', ['darwin', 'linux', 'win32']),
      supervised: body.flag('supervised'),
      daemonVersion: LATEST_DAEMON_VERSION,
      engines: engine === platformEngine.id ? [platformEngine] : [{ id: engine }, platformEngine],
    })
    const key = newSecret()
    awaitReport(call, call.db.computers.update(computer, { keyHash: hashOf(key) }))
    return { computerId: computer.id, key }
  }),

  open('POST /runtime/report', (call) => {
    const computer = call.db.computers.get(call.body.text('computerId'))
    if (computer?.keyHash !== hashOf(call.body.text('key')) || computer.revokedAt) {
      throw new Refusal(403, 'This computer is not paired')
    }
    setComputerStatus(call, computer, call.body.flag('running') ? 'online' : 'offline')
    awaitReport(call, computer)
  }),
]
