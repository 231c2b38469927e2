import { computers, employees } from '../testing'
import { testRefusals } from '../testing/refusals'

const GRANT = 'PUT /kovra/phone/devices/phone-care/grant'
const grant = {
  agentId: employees.care.id,
  callEnabled: true,
  numberScope: 'allowlist',
  approvalMode: 'per_call',
  maxCallSeconds: 300,
  ringSeconds: 30,
  summary: 'inherit',
  memory: 'inherit',
}
const board = (boardIdHash: string) => ({ computerId: computers.dedicated, boardIdHash, label: '手机' })

// biome-ignore format: one a line
testRefusals([
  ['admin', 'POST /kovra/phone/commitment', 403, 'owner_only', { version: 'phone-commitment-v1' }],
  ['owner', 'POST /kovra/phone/commitment', 400, undefined, { version: 'phone-commitment-v0' }],
  ['thirdOwner', 'GET /kovra/phone/numbers', 403, 'feature_disabled'],
  ['stranger', 'POST /kovra/phone/devices', 404, undefined, board('board-new')],
  ['owner', 'POST /kovra/phone/devices', 409, undefined, board('board-care')],
  ['owner', 'POST /kovra/phone/devices', 409, undefined, board('board-unpaired')],
  ['owner', 'DELETE /kovra/phone/devices/phone-follow-up', 409, 'device_busy'],
  ['stranger', GRANT, 404, undefined, grant],
  ['owner', GRANT, 400, undefined, { ...grant, agentId: employees.writer.id }],
  ['owner', GRANT, 400, undefined, { ...grant, numberScope: 'any', approvalMode: 'allowlist_auto' }],
  ['owner', GRANT, 400, undefined, { ...grant, summary: 'on' }],
  ['owner', GRANT, 400, undefined, { ...grant, callingHours: [{ days: [1], from: '09:00', to: '22:00' }] }],
  ['owner', GRANT, 400, undefined, { ...grant, useEnabled: true, useApps: ['com.example.bank'] }],
  ['owner', 'PUT /kovra/phone/devices/phone-studio/grant', 400, undefined, { ...grant, agentId: employees.failing.id }],
  ['owner', 'POST /kovra/phone/calls/phone-call-1/resolve', 400, undefined, { confirmedIdle: false }],
  ['owner', 'POST /kovra/phone/numbers', 400, 'invalid_destination', { list: 'allow', number: '110' }],
  ['owner', 'POST /kovra/phone/numbers', 400, 'invalid_destination', { list: 'allow', number: '+86 138 0013 800' }],
])
