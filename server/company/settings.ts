import type { AgentAutonomy, DevtoolsCapabilities } from '@/core/api/account/me'
import type { CompanyFeatures } from '@/core/api/company/features'
import { isManager } from '../http/membership'
import { found } from '../http/refusal'
import { asManager, type Call, inCompany } from '../http/route'
import { pairId } from '../ids'
import { flagsOf } from './flags'
import { employeeOf, employeesOf } from './participants'
import { seatsOf } from './seats'

function autonomyWith({ db, user }: Call, agentId: string): AgentAutonomy {
  const { pulled = 0, led = 0, dissolved = 0, threshold = 0.5 } = db.autonomy.get(pairId(user.id, agentId)) ?? {}
  return { userId: user.id, agentId, pulled, led, dissolved, threshold }
}

export const settingsRoutes = [
  inCompany(
    'GET /kovra/features',
    (call): CompanyFeatures => ({
      role: call.member.role,
      flags: flagsOf(call, call.company.id),
      platformProvisioning: call.company.platformProvisioning,
    }),
  ),
  inCompany('GET /devtools/capabilities', ({ member, header }): DevtoolsCapabilities => {
    const canEnable = isManager(member)
    const enabled = canEnable && header('x-mirvox-dev-mode') === '1'
    return { enabled, canEnable, localDev: false, productionDevMode: enabled, role: member.role }
  }),
  asManager('GET /kovra/admin/seats', (call) => seatsOf(call, call.company)),

  inCompany('GET /agents/autonomy', (call) =>
    employeesOf(call, call.company.id).map(({ id }) => autonomyWith(call, id)),
  ),
  inCompany('PUT /agents/:id/autonomy', (call) => {
    const { id, companyId } = found(employeeOf(call, call.company.id, call.param('id')), 'Employee')
    const threshold = call.body.number('threshold', 0, 1)
    call.db.autonomy.put({ ...autonomyWith(call, id), id: pairId(call.user.id, id), companyId, threshold })
  }),
]
