// A batch is only a record: each of its employees is upgraded by a request of its own.
import type { UpgradeBatch, UpgradeBatchItem, UpgradeBatchPage } from '@/core/api/platform/rollout'
import { batchUpgradeCandidates } from '@/core/rules/platform/rollout'
import type { App } from '../app'
import { audit } from '../company/audit'
import { upgradeKeepingFiles } from '../fleet/template-changes'
import { conflict, found, invalid, Refusal } from '../http/refusal'
import { asOperator, type OpenCall } from '../http/route'
import { pairId } from '../ids'
import { blueprintOf } from '../templates/blueprints'
import { now } from '../time'
import { employeesOfTemplate } from './grants'
import type { UpgradeBatchRecord } from './records'
import { templateAt } from './versions'

const BATCHES = '/admin/kovra/blueprints/:id/upgrade-batches'
const PAGE_SIZE = 20

const batchAt = (call: OpenCall) =>
  found(call.db.upgradeBatches.get(pairId(call.param('id'), call.param('requestId'))), 'Batch')

const toBatch = ({ db }: App, batch: UpgradeBatchRecord): UpgradeBatch => ({
  batch,
  items: [...db.upgradeItems.by('batch', batch.id)],
})

export function createBatch(app: App, header: Omit<UpgradeBatchRecord, 'id'>, employeeIds: string[]): UpgradeBatch {
  const batch = app.db.upgradeBatches.put({ ...header, id: pairId(header.blueprintId, header.requestId) })
  const rows = new Map(employeesOfTemplate(app, batch.blueprintId).map((row) => [row.id, row]))
  // One that has left since the operator's list was loaded must not hold up the others.
  for (const { id, name, companyId, companyName, version } of employeeIds.flatMap((id) => rows.get(id) ?? []))
    app.db.upgradeItems.put({
      id: pairId(batch.id, id),
      batchId: batch.id,
      agentId: id,
      employeeName: name,
      companyId,
      companyName,
      fromVersion: version,
      state: 'pending',
      keptFiles: 0,
      attempts: 0,
    })
  return toBatch(app, batch)
}

function upgrade(app: App, { blueprintId, targetVersion }: UpgradeBatchRecord, id: string): Partial<UpgradeBatchItem> {
  const employee = app.db.employees.get(id)
  const isDue = batchUpgradeCandidates(employeesOfTemplate(app, blueprintId), targetVersion).some(
    (row) => row.id === id,
  )
  if (!employee || !isDue)
    return { state: 'skipped', message: '员工已停用、已不低于目标版本，或企业授权锁定在其他版本。' }
  try {
    return { state: 'succeeded', keptFiles: upgradeKeepingFiles(app, employee, targetVersion).keptFiles }
  } catch (failure) {
    if (failure instanceof Refusal) return { state: 'failed', message: failure.code ?? failure.message }
    throw failure
  }
}

export const batchRoutes = [
  asOperator(`GET ${BATCHES}`, (call): UpgradeBatchPage => {
    const all = call.db.upgradeBatches.by('blueprint', templateAt(call)).toReversed()
    const older = all.slice(all.findIndex(({ requestId }) => requestId === call.query('before')) + 1)
    const batches = older.slice(0, PAGE_SIZE)
    return { batches, nextBefore: older.length > PAGE_SIZE ? batches.at(-1)?.requestId : undefined }
  }),

  asOperator(`GET ${BATCHES}/:requestId`, (call): UpgradeBatch => toBatch(call, batchAt(call))),

  asOperator(`POST ${BATCHES}`, (call): UpgradeBatch => {
    const [blueprintId, requestId] = [templateAt(call), call.body.text('requestId', 128)]
    const earlier = call.db.upgradeBatches.get(pairId(blueprintId, requestId))
    if (earlier) return toBatch(call, earlier)
    const version = call.body.number('version', 1, Infinity)
    if (blueprintOf(call, { id: blueprintId, version })?.status !== 'active')
      throw conflict('active blueprint version not found')
    const header = { blueprintId, requestId, targetVersion: version, createdAt: now() }
    const batch = createBatch(call, header, call.body.texts('employeeIds'))
    if (batch.items.length === 0) throw invalid('None of these employees uses the template')
    const detail = { blueprintId, version, requestId, employees: batch.items.length }
    audit(call, { kind: 'upgrade_batch_created', companyId: null, objectId: blueprintId, detail })
    return batch
  }),

  asOperator(`POST ${BATCHES}/:requestId/employees/:agentId`, (call): { item: UpgradeBatchItem } => {
    const batch = batchAt(call)
    const item = found(call.db.upgradeItems.get(pairId(batch.id, call.param('agentId'))), 'Employee')
    const isSettled = item.state === 'succeeded' || item.state === 'skipped'
    if (isSettled || call.body.number('attempt', 1, Infinity) <= item.attempts) return { item }
    const outcome = upgrade(call, batch, item.agentId)
    return { item: call.db.upgradeItems.update(item, { message: undefined, ...outcome, attempts: item.attempts + 1 }) }
  }),
]
