import { testRefusals } from '../testing/refusals'

// biome-ignore format: one case a line
testRefusals([
  ['stranger', 'GET /boards/board-launch', 404],
  ['stranger', 'PUT /documents/doc_tone', 404, undefined, { title: 'Mine' }],
  ['member', 'DELETE /documents/doc_tone', 403],
  ['admin', 'GET /calendar/events/ce-dentist', 404],
])
