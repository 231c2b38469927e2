import { companies } from '../testing'
import { testRefusals } from '../testing/refusals'

const company = `/companies/${companies.songjian}`

// biome-ignore format: one case a line
testRefusals([
  ['member', `GET ${company}/invitations`, 403],
  ['admin', `POST ${company}/invitations`, 403, undefined, { multiUse: true, role: 'admin' }],
  ['admin', `PATCH ${company}/members/he`, 403, undefined, { role: 'admin' }],
  ['admin', `DELETE ${company}/members/lin`, 403],
  ['member', `DELETE ${company}/members/gu`, 403],
  ['admin', `DELETE ${company}`, 403, undefined, { confirmation: '松间陶作' }],
  ['owner', `DELETE ${company}`, 400, undefined, { confirmation: '松间' }],
  ['owner', 'DELETE /me/account', 409],
  ['member', 'POST /computers', 403],
  ['member', 'GET /kovra/wallet', 403],
])
