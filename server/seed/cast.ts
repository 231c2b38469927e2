import type { CompanyRole } from '@/core/api/account/account'
import type { PresenceStatus } from '@/core/api/company/participants'
import { avatarLibraryUrl } from '@/core/rules/employees/avatars'
import type { UserRecord } from '../account/records'
import type { App } from '../app'
import type { EmployeeRecord } from '../employees/records'
import { sampleKey } from '../files/sample-files'
import type { SampleName } from '../files/samples/samples'
import { pairId } from '../ids'
import { at, type Moment } from './moment'

type Handle = Pick<UserRecord, 'id' | 'name' | 'email'>

/** `face` is a picture of the library, or the colour behind the initial. */
export function addUser(
  { db }: App,
  handle: Handle,
  face: `lib-${string}` | `#${string}`,
  more?: Partial<UserRecord>,
): void {
  const look = face.startsWith('#')
    ? { avatar: null, avatarBg: face }
    : { avatar: avatarLibraryUrl(face), avatarBg: '#3E6D94' }
  db.users.put({ ...handle, ...look, standing: 'active', preferences: {}, ...more })
}

export type Seat = [
  who: Handle,
  role: CompanyRole,
  title: string,
  joined: Moment,
  status?: PresenceStatus,
  departed?: Moment,
]

export function addMembers({ db }: App, companyId: string, seats: Seat[]): void {
  for (const [{ id: userId }, role, title, joined, usualStatus = 'avail', departed] of seats) {
    const times = { joinedAt: at(joined), departedAt: departed ? at(departed) : null }
    db.members.put({ id: pairId(companyId, userId), companyId, userId, role, title, usualStatus, ...times })
  }
}

export type Hire = Pick<EmployeeRecord, 'id' | 'name' | 'role' | 'bio' | 'trade' | 'avatarBg'> &
  Partial<EmployeeRecord> & { hill?: SampleName }

export function addEmployees(app: App, companyId: string, hires: Hire[]): void {
  for (const { hill, config, ...hire } of hires) {
    app.db.employees.put({
      companyId,
      usualStatus: 'avail',
      departedAt: null,
      avatar: hill ? sampleKey(app, companyId, hill) : null,
      config: { engine: 'managed', tools: [], jobDescription: hire.bio, systemPrompt: hire.bio, ...config },
      ...hire,
    })
  }
}
