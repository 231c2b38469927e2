import type { PlatformCompanyDetail } from '@/core/api/platform/companies'
import { STEWARD_BLUEPRINT_ID } from '@/core/rules/company/seats'
import type { App } from '../app'
import { FLAG_DEFAULTS, flagsOf } from '../company/flags'
import type { CompanyRecord } from '../company/records'
import { exemptStewardOf, seatsOf } from '../company/seats'
import { toPlatformComputer } from '../fleet/computer-views'
import { attentionOf, toPlatformEmployee } from '../fleet/views'
import { membersOf, ownerOf } from '../http/membership'

export function detailOf(app: App, company: CompanyRecord): PlatformCompanyDetail {
  const { db } = app
  const { id, name, entitlement, flagOverrides } = company
  const seats = seatsOf(app, company)
  const steward = exemptStewardOf(app, id)
  return {
    company: { id, name, ownerUserId: ownerOf(app, id)?.userId ?? null },
    entitlement,
    computers: db.computers.by('company', id).map((computer) => toPlatformComputer(app, computer)),
    employees: db.employees.by('company', id).map((employee) => toPlatformEmployee(app, employee)),
    members: membersOf(app, id).flatMap(({ userId, role, joinedAt }) => {
      const user = db.users.get(userId)
      return user ? [{ userId, displayName: user.name, email: user.email, role, joinedAt }] : []
    }),
    flags: flagsOf(app, id),
    flagDefaults: FLAG_DEFAULTS,
    flagOverrides,
    seatUsage: {
      used: seats.agents.used,
      platformModelUsed: seats.platformModelAgents.used,
      exemptSteward: steward ? { name: steward.name } : null,
      stewardBlueprintId: STEWARD_BLUEPRINT_ID,
    },
    attention: attentionOf(app, id),
  }
}
