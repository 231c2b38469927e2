import type { CompanyRole } from '@/core/api/account/account'
import type { ContractEntitlement } from '@/core/api/company/entitlement'
import type { PresenceStatus } from '@/core/api/company/participants'
import { beijingDate } from '@/core/rules/billing/beijing-days'
import { SwitchedFlags } from '@/core/rules/company/flags'
import { avatarLibraryUrl } from '@/core/rules/employees/avatars'
import { MANAGED_ENGINE, MANAGED_PROFILE } from '@/core/rules/employees/engines'
import type { UserRecord } from '../account/records'
import type { App } from '../app'
import type { EmployeeRecord } from '../employees/records'
import { newEmployee } from '../employees/staffing'
import { sampleKey } from '../files/sample-files'
import type { SampleName } from '../files/samples/samples'
import { pairId } from '../ids'
import { at, type Moment } from './moment'

/** Its current billing period began a week ago, so older usage changes no balance. */
export const contract = (
  seatsTotal: number,
  seatsPlatformModel: number,
  terms?: Partial<ContractEntitlement>,
): ContractEntitlement => ({
  contractRef: null,
  periodStart: beijingDate(-130),
  periodEnd: beijingDate(234),
  billingAnchorDay: Number(beijingDate(-7).slice(-2)),
  seatsTotal,
  seatsPlatformModel,
  seatsHosted: null,
  humanSeats: null,
  maxUploadBytes: null,
  status: 'active',
  pendingOwnerEmail: null,
  ...terms,
})

export const everyFlagOn = Object.fromEntries(
  [...SwitchedFlags, 'kovra_connectors', 'kovra_knowledge_service'].map((key) => [key, true]),
)

export const madeFrom = (id: string, version: number) => ({ id, version, params: {} })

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
  db.users.put({
    ...handle,
    ...look,
    standing: 'active',
    preferences: {},
    tier: 'free',
    createdAt: at('400d 9:00'),
    ...more,
  })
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
    db.members.put({
      id: pairId(companyId, userId),
      companyId,
      userId,
      role,
      title,
      departmentId: null,
      usualStatus,
      ...times,
    })
  }
}

export type Hire = Pick<EmployeeRecord, 'id' | 'name' | 'role' | 'bio' | 'trade' | 'avatarBg'> &
  Partial<EmployeeRecord> & { hill?: SampleName }

export function addEmployees(app: App, companyId: string, hires: Hire[]): void {
  for (const { hill, config, departedAt = null, ...hire } of hires) {
    const usual = {
      engine: MANAGED_ENGINE,
      providerProfile: MANAGED_PROFILE,
      tools: [],
      jobDescription: hire.bio,
      systemPrompt: hire.bio,
    }
    const avatar = hill ? sampleKey(app, companyId, hill) : null
    const draft = { avatar, hiredAt: at('100d 10:00'), config: { ...usual, ...config }, ...hire }
    app.db.employees.put({ ...newEmployee(companyId, draft), departedAt })
  }
}
