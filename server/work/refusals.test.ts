import { testRefusals } from '../testing/refusals'

// biome-ignore format: one case a line
testRefusals([
  ['stranger', 'GET /boards/board-launch', 404],
  ['stranger', 'PUT /documents/doc_tone', 404, undefined, { title: 'Mine' }],
  ['member', 'DELETE /documents/doc_tone', 403, 'author_or_manager_only'],
  ['admin', 'GET /calendar/events/ce-dentist', 404],
  ['member', 'DELETE /boards/board-launch/columns/board-launch-todo', 403, 'author_or_manager_only'],
  ['owner', 'PATCH /boards/board-launch/cards/card-copy', 409, 'work_item_transition_invalid', { columnId: 'board-launch-todo' }],
  ['owner', 'PATCH /boards/board-packaging/cards/card-copy', 404, undefined, { title: 'Elsewhere' }],
  ['member', 'PATCH /boards/board-launch/cards/card-copy', 403, 'org_scope_denied', { assigneeId: 'shi' }],
  ['member', 'POST /kovra/work-items/wi-shipping-note/pause', 403, 'work_control_forbidden'],
  ['member', 'PATCH /kovra/work-items/wi-shipping-note', 403, 'work_control_forbidden', { status: 'cancelled' }],
  ['owner', 'PATCH /kovra/work-items/wi-shipping-note', 409, 'work_item_control_required', { status: 'paused' }],
  ['owner', 'POST /kovra/work-items/wi-shipping-note/resume', 409, 'work_item_not_paused'],
  ['owner', 'POST /kovra/work-items/wi-copy/cancel', 409, 'work_item_terminal'],
  ['owner', 'POST /kovra/work-items/wi-probe-quotes/links', 409, undefined, { kind: 'card', id: 'card-copy' }],
  ['owner', 'POST /kovra/work-items', 409, 'project_archived', { title: 'Late', projectId: 'p-gifts' }],
  ['stranger', 'POST /kovra/work-items', 400, undefined, { title: 'Mine', inputs: [{ key: 'songjian-sizes' }] }],
  ['member', 'PUT /kovra/org/projects/p-spring/members/he', 403, 'project_members_forbidden', { role: 'lead' }],
  ['owner', 'PUT /kovra/org/projects/p-spring/members/yan', 400, 'project_lead_must_be_person', { role: 'lead' }],
  ['member', 'PUT /kovra/org/projects/p-spring/visibility', 403, 'project_visibility_forbidden', { visibility: 'open' }],
])
