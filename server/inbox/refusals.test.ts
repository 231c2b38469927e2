import { budgets, connections, handoffs } from '../testing'
import { testRefusals } from '../testing/refusals'

const credential = { kind: 'password', username: 'shi', password: 'secret' }
const budget = { scopeType: 'agent', scopeId: 'yan', limitCredits: '10' }

// biome-ignore format: one a line
testRefusals([
  ['member', 'GET /kovra/budgets', 403, 'budget_forbidden'],
  ['kilnMaster', `PATCH /kovra/budgets/${budgets.near}`, 403, 'budget_forbidden', { limitCredits: '9999' }],
  ['stranger', `DELETE /kovra/budgets/${budgets.near}`, 404, 'budget_not_found'],
  ['stranger', 'POST /kovra/budgets', 404, 'budget_scope_not_found', budget],
  ['owner', 'POST /kovra/budgets', 409, 'budget_exists', { ...budget, scopeType: 'company' }],
  ['owner', 'POST /kovra/budgets', 400, 'invalid_budget', { ...budget, limitCredits: '1.12345678' }],
  ['owner', 'POST /kovra/budgets', 400, 'invalid_budget', { ...budget, thresholds: [101] }],
  ['member', `GET /kovra/handoff/${handoffs.open}`, 404],
  ['admin', `POST /kovra/handoff/${handoffs.open}/submit`, 403, 'not_assignee', { credential }],
  ['owner', `POST /kovra/handoff/${handoffs.open}/submit`, 400, 'invalid_credential', { credential: { kind: 'api_key', value: 'x' } }],
  ['admin', 'POST /kovra/handoff/handoff-post/submit', 409, 'handoff_closed', { credential }],
  ['owner', 'POST /kovra/handoff', 400, 'assignee_not_member', { connectionId: connections.shared, assigneeId: 'lu' }],
  ['owner', 'POST /kovra/web-logins/login-shop/session', 409, 'finished'],
])
