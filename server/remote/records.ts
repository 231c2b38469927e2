import type { App } from '../app'
import { type OfCompany, ofCompany } from '../store/tables'

/** What the stand-in for one computer's runtime offers. */
export interface Runtime {
  direct: boolean
  relay: boolean
  terminal: boolean
  aiWorkspace: boolean
  /** Of each workspace on it. */
  quotaBytes: number
}

/** `id` is the computer's. One without a row offers everything. */
type RuntimeRecord = OfCompany & Partial<Runtime>

export const runtimeOf = ({ db }: App, computerId: string): Runtime => ({
  direct: true,
  relay: true,
  terminal: true,
  aiWorkspace: true,
  quotaBytes: 20 * 2 ** 30,
  ...db.runtimes.get(computerId),
})

export function setRuntime({ db }: App, computerId: string, change: Partial<Runtime>): void {
  const computer = db.computers.get(computerId)
  if (computer)
    db.runtimes.put({ ...db.runtimes.get(computerId), ...change, id: computerId, companyId: computer.companyId })
}

export const tables = () => ({
  runtimes: ofCompany<RuntimeRecord>(),
})
