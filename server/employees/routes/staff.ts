import type { Rows } from '@/core/api/common'
import type { AdminEmployeeRow } from '@/core/api/employees/employees'
import { asManager } from '../../http/route'
import { toAdminRow } from '../administration'
import { offboard, rehire } from '../staffing'
import { namedEmployee } from './named'

export const staffRoutes = [
  asManager(
    'GET /kovra/admin/employees',
    (call): Rows<AdminEmployeeRow> => ({
      rows: call.db.employees.by('company', call.company.id).map((employee) => toAdminRow(call, employee)),
    }),
  ),
  asManager('DELETE /agents/:id', (call) => offboard(call, namedEmployee(call))),
  asManager('POST /agents/:id/rehire', (call) => void rehire(call, namedEmployee(call))),
]
