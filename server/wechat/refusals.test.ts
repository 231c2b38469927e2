import { computers, employees } from '../testing'
import { testRefusals } from '../testing/refusals'

const INSTANCE = `/kovra/wechat/instances/wechat-${computers.dedicated}`
const GRANT = `PUT ${INSTANCE}/grants/${employees.care.id}`
const grant = { operations: ['query'], chatRefs: ['chat-7c1e90ab52d4'] }

// biome-ignore format: one a line
testRefusals([
  ['stranger', `DELETE ${INSTANCE}`, 404],
  ['stranger', `GET /kovra/wechat/employees/${employees.care.id}`, 404],
  ['owner', 'POST /kovra/wechat/instances', 404, undefined, { computerId: computers.desk, accountRef: 'a', label: '微信' }],
  ['owner', `PUT ${INSTANCE}/grants/${employees.writer.id}`, 403, undefined, grant],
  ['owner', GRANT, 400, undefined, { ...grant, operations: ['query', 'export'] }],
  ['owner', GRANT, 400, undefined, { ...grant, chatRefs: [...grant.chatRefs, 'chat-of-another'] }],
])
