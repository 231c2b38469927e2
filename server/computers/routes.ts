import type { ApiComputer, PairingCode } from '@/core/api/computers/computers'
import { found } from '../http/refusal'
import { asManager, asOperator, inCompany, recordOf } from '../http/route'
import { computersOf, renameComputer, revokeComputer, toApiComputer } from './computers'
import { issuePairing } from './pairing'

export const computerRoutes = [
  inCompany('GET /computers', (call): ApiComputer[] => computersOf(call, call.company.id).map(toApiComputer)),
  asManager('POST /computers', (call): PairingCode => issuePairing(call, call.company.id)),
  asManager('DELETE /computers/:id', (call) => revokeComputer(call, recordOf(call, call.db.computers, 'computer'))),
  asManager('PUT /kovra/computers/:id/name', (call) =>
    renameComputer(call, recordOf(call, call.db.computers, 'computer'), call.body),
  ),
  asOperator('PUT /admin/kovra/computers/:id/name', (call) =>
    renameComputer(call, found(call.db.computers.get(call.param('id')), 'Computer'), call.body),
  ),
]
