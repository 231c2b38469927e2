import { testRefusals } from '../testing/refusals'

// biome-ignore format: one case a line
testRefusals([
  ['member', 'POST /kovra/agent-access/you/requests', 409, 'approval_pending'],
  ['member', 'POST /kovra/agent-access/ledger/requests', 403],
  ['member', 'POST /kovra/approvals/approval-access/approve', 403, 'approval_forbidden'],
  ['admin', 'DELETE /kovra/agents/yan/memories?path=people/lin/tone.md', 404],
])
