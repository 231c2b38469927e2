import { blueprints, companies, requirements } from '../seed/handles'
import { testRefusals } from '../testing/refusals'

const template = `/admin/kovra/blueprints/${blueprints.bookkeeper}`
const company = `/admin/kovra/companies/${companies.songjian}`
const pack = { id: 'pack-x', version: 1, name: '能力', description: '', status: 'active' }
const publishing = (path: string, more?: object) => ({ ...pack, skillProfile: { [path]: 'x' }, ...more })
const verdict = { caseId: 'finds-differences', verdict: 'pass' }

// biome-ignore format: one a line
testRefusals([
  ['operator', `POST ${template}/versions/4/status`, 409, 'invalid_transition', { status: 'deprecated' }],
  ['operator', `POST ${template}/versions/3/status`, 409, 'invalid_transition', { status: 'draft' }],
  ['operator', `POST ${template}/versions/3/evaluations`, 400, undefined, { ...verdict, caseId: 'undeclared' }],
  ['operator', `POST ${template}/versions/3/evaluations`, 400, undefined, { ...verdict, runId: 'run-unknown' }],
  ['operator', `PUT ${template}/grants/${companies.songjian}/pin`, 409, 'pin_version_unavailable', { version: 4 }],
  ['operator', `PUT ${template}/grants/${companies.banshan}/pin`, 409, 'grant_not_found', { version: 3 }],
  ['operator', `POST ${template}/upgrade-batches`, 409, undefined, { requestId: 'r', version: 4, employeeIds: ['qing'] }],
  ['operator', `POST ${template}/upgrade-batches`, 400, undefined, { requestId: 'r', version: 3, employeeIds: ['yan'] }],
  ['operator', 'POST /admin/kovra/skill-packs', 400, undefined, publishing('skills/a/../../x')],
  ['operator', 'POST /admin/kovra/skill-packs', 400, undefined, publishing('skills/a/..\\..\\x')],
  ['operator', 'POST /admin/kovra/skill-packs', 400, undefined, publishing('skills/README.md')],
  ['operator', 'POST /admin/kovra/skill-packs', 409, undefined, publishing('skills/a/x', { id: 'weekly-report' })],
  ['operator', `GET ${company}/requirements/${requirements.ofAdmin}`, 404],
  ['operator', `POST ${company}/requirements/${requirements.ofAdmin}/materials`, 404, undefined, { name: 'a', text: 'b' }],
  ['operator', `POST ${company}/decompositions`, 404, undefined, { requirementIds: [requirements.ofAdmin] }],
  ['operator', `POST /admin/kovra/companies/${companies.harbor}/decompositions`, 404, undefined, { requirementIds: [requirements.delivered] }],
])
