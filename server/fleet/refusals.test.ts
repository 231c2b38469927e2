import { blueprints, companies, computers, people } from '../seed/handles'
import { testRefusals } from '../testing/refusals'

const deliver = `POST /admin/kovra/companies/${companies.songjian}/employees`
const order = {
  blueprintId: blueprints.general,
  version: 1,
  name: '小满',
  computerId: computers.desk,
  runtime: 'local_byoa',
  providerProfile: null,
}
const hosted = { ...order, computerId: computers.hosted, runtime: 'hosted_byoa' }
const qing = '/admin/kovra/employees/qing'
const params = { reviewers: people.admin.id }

testRefusals([
  ['operator', deliver, 409, undefined, { ...order, blueprintId: blueprints.bookkeeper, version: 4 }],
  ['operator', deliver, 409, undefined, hosted],
  ['operator', deliver, 409, 'computer_occupied', { ...hosted, providerProfile: 'kovra-managed' }],
  ['operator', deliver, 400, 'missing_parameter', { ...order, blueprintId: blueprints.bookkeeper, version: 3 }],
  ['operator', `POST /admin/kovra/companies/${companies.harbor}/employees`, 409, undefined, order],
  ['operator', `POST ${qing}/upgrade`, 409, 'same_version', { version: 2 }],
  ['operator', `POST ${qing}/upgrade`, 409, 'preview_required', { version: 3, params }],
  ['operator', `POST ${qing}/upgrade?dryRun=1`, 400, 'missing_parameter', { version: 3 }],
  [
    'operator',
    `POST ${qing}/upgrade?dryRun=1`,
    400,
    'parameter_not_member',
    { version: 3, params: { reviewers: people.departed.id } },
  ],
  [
    'operator',
    `POST ${qing}/upgrade?dryRun=1`,
    409,
    'parameter_locked',
    { version: 3, params: { ...params, ledger: '别的' } },
  ],
  [
    'operator',
    `POST ${qing}/upgrade?dryRun=1`,
    400,
    'invalid_conflict_choice',
    { version: 1, conflictChoices: { other: 'keep' } },
  ],
  ['operator', `POST ${qing}/rebind`, 409, 'unrelated_blueprint', { blueprintId: blueprints.general, version: 1 }],
  ['operator', `PATCH ${qing}`, 409, 'tool_not_allowed', { tools: ['phone'] }],
  [
    'operator',
    `PUT ${qing}/session-policy`,
    400,
    'invalid_session_policy',
    { maxParallelSessions: 4, maxActiveWorkItems: 2 },
  ],
  ['operator', 'POST /admin/kovra/employees/yan/depart', 409, 'customer_managed'],
  ['operator', 'GET /admin/kovra/employees/yan/memories', 409, 'customer_managed'],
  ['operator', `GET /admin/kovra/companies/${companies.harbor}/employees/qing/email`, 404],
])
