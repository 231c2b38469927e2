import type { EvaluationRecord } from '@/core/api/platform/rollout'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { EVALUATION_LIMITS, EVALUATION_VERDICTS, STATUS_MOVES } from '@/core/rules/platform/rollout'
import { audit } from '../company/audit'
import { conflict, found, invalid } from '../http/refusal'
import { asOperator, type OpenCall } from '../http/route'
import { hashOf, newId } from '../ids'
import { blueprintOf } from '../templates/blueprints'
import { now } from '../time'

const VERSION = '/admin/kovra/blueprints/:id/versions/:version'

/** The id of the template that the address names. */
export const templateAt = (call: OpenCall) =>
  found(call.db.blueprints.by('blueprint', call.param('id'))[0], 'Template').blueprintId

const versionAt = (call: OpenCall) =>
  found(blueprintOf(call, { id: call.param('id'), version: Number(call.param('version')) }), 'Version')

export const versionRoutes = [
  asOperator(`GET ${VERSION}`, (call): { blueprint: BlueprintVersion } => {
    const { id: _row, blueprintId: id, version, status, source, ...content } = versionAt(call)
    return { blueprint: { ...content, id, version, status, source, checksum: hashOf(JSON.stringify(content)) } }
  }),

  asOperator(`POST ${VERSION}/status`, (call) => {
    const record = versionAt(call)
    const status = STATUS_MOVES[record.status].find((each) => each === call.body.text('status'))
    if (!status) throw conflict('This version cannot take that status', 'invalid_transition')
    call.db.blueprints.update(record, { status })
    const { blueprintId, version, status: from } = record
    const detail = { blueprintId, version, from, to: status }
    audit(call, { kind: 'blueprint_status_changed', companyId: null, objectId: blueprintId, detail })
  }),

  asOperator(`GET ${VERSION}/evaluations`, (call): { evaluations: EvaluationRecord[] } => ({
    evaluations: call.db.evaluations.by('version', versionAt(call).id).toReversed(),
  })),

  asOperator(`POST ${VERSION}/evaluations`, (call) => {
    const { id: versionId, blueprintId, version, evaluationProfile } = versionAt(call)
    const text = (name: keyof typeof EVALUATION_LIMITS) =>
      call.body.optionalText(name, EVALUATION_LIMITS[name]) ?? undefined
    const caseId = call.body.oneOf(
      'caseId',
      evaluationProfile.cases.map(({ id }) => id),
    )
    const [verdict, runId] = [call.body.oneOf('verdict', EVALUATION_VERDICTS), text('runId')]
    const used = call.db.runs.get(runId)?.blueprint
    if (runId && (used?.id !== blueprintId || used.version !== version))
      throw invalid('这次运行不存在，或用的不是这个版本')
    const record = { caseId, verdict, runId, note: text('note'), runRef: text('runRef'), recordedAt: now() }
    call.db.evaluations.put({ id: newId('eval-'), versionId, ...record })
    const detail = { blueprintId, version, caseId, verdict }
    audit(call, { kind: 'blueprint_evaluation_recorded', companyId: null, objectId: blueprintId, detail })
  }),
]
