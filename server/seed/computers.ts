import type { App } from '../app'
import { LATEST_DAEMON_VERSION } from '../computers/computers'
import { platformEngine } from '../computers/platform-engine'
import type { ComputerRecord } from '../computers/records'
import { at } from './moment'

export type Machine = Pick<ComputerRecord, 'id' | 'name'> & Partial<ComputerRecord>

/** Unless it says otherwise, each is the company's own, online and up to date. */
export function addComputers({ db }: App, companyId: string, machines: Machine[]): void {
  for (const machine of machines) {
    db.computers.put({
      companyId,
      kind: 'local',
      os: 'linux',
      status: machine.offlineSince ? 'offline' : 'online',
      engines: [machine.kind === 'cloud' ? { id: 'managed' } : platformEngine],
      daemonVersion: LATEST_DAEMON_VERSION,
      supervised: true,
      pairedAt: at('90d 10:00'),
      offlineSince: null,
      revokedAt: null,
      placement: null,
      ...machine,
    })
  }
}
