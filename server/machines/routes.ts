import type { DedicatedComputerRow } from '@/core/api/platform/computers'
import { COMPUTER_NAME_MAX } from '@/core/rules/computers/pairing'
import type { App } from '../app'
import { audit } from '../company/audit'
import { requireFlag } from '../company/flags'
import { nameOf } from '../company/participants'
import { announceComputer, computersOf, revokeComputer, staffOn } from '../computers/computers'
import { issuePairing } from '../computers/pairing'
import type { ComputerRecord, PairingPurpose } from '../computers/records'
import type { Body } from '../http/body'
import { companyAt } from '../http/operator'
import { conflict } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { now } from '../time'
import { computerAt, pairedComputerAt } from './named'
import { overviewOf } from './overview'
import { programRegistry } from './programs'

const purposeIn = (body: Body): PairingPurpose =>
  body.oneOf('purpose', ['add', 'repair']) === 'repair'
    ? { type: 'repair', computerId: body.text('computerId') }
    : {
        type: 'add',
        kind: body.oneOf('computerKind', ['local', 'vps']),
        label: body.optionalText('label', COMPUTER_NAME_MAX) ?? undefined,
      }

function toDedicated(app: App, { id, name, placement, pairedAt }: ComputerRecord): DedicatedComputerRow | [] {
  if (placement?.role !== 'dedicated') return []
  const { exclusiveAgentId: agentId = '', dedication } = placement
  const employeeName = nameOf(app, agentId) ?? agentId
  return { computerId: id, computerName: name || undefined, agentId, employeeName, assignedAt: pairedAt, ...dedication }
}

function setPlacement(call: PersonCall, computer: ComputerRecord, placement: ComputerRecord['placement']): void {
  const { id, companyId } = computer
  announceComputer(call, call.db.computers.update(computer, { placement }))
  const detail = { computerId: id, agentId: (placement ?? computer.placement)?.exclusiveAgentId }
  const kind = placement ? 'dedicated_computer_assigned' : 'dedicated_computer_released'
  audit(call, { kind, companyId, objectId: id, detail })
}

function dedicate(call: PersonCall): void {
  const computer = pairedComputerAt(call)
  const agentId = call.body.text('agentId')
  const [first, ...others] = staffOn(call, computer)
  requireFlag(call, computer.companyId, 'kovra_dedicated_computers')
  if (computer.kind !== 'local' || computer.os === 'linux' || computer.placement)
    throw conflict('只有未作他用的实体 Mac 或 Windows 电脑能指定为专用。', 'not_dedicatable')
  if (first?.id !== agentId || others.length > 0)
    throw conflict('这台电脑上必须只有这一名在职员工。', 'not_sole_employee')
  setPlacement(call, computer, { role: 'dedicated', exclusiveAgentId: agentId, dedication: { assignedAt: now() } })
}

export const machineRoutes = [
  asOperator('POST /admin/kovra/companies/:companyId/pairing-codes', (call) =>
    issuePairing(call, companyAt(call).id, purposeIn(call.body)),
  ),
  asOperator('POST /admin/kovra/computers/:id/revoke', (call) => revokeComputer(call, computerAt(call))),
  asOperator('GET /admin/kovra/computers/:id/overview', (call) => ({ overview: overviewOf(call, computerAt(call)) })),
  asOperator('GET /admin/kovra/programs', programRegistry),

  asOperator('GET /admin/kovra/companies/:companyId/dedicated-computers', (call) => ({
    computers: computersOf(call, companyAt(call).id).flatMap((computer) => toDedicated(call, computer)),
  })),
  asOperator('PUT /admin/kovra/computers/:id/dedication', dedicate),
  asOperator('DELETE /admin/kovra/computers/:id/dedication', (call) => {
    const computer = computerAt(call)
    if (computer.placement?.role === 'dedicated') setPlacement(call, computer, null)
  }),
]
