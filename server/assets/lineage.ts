import type { AssetAuditEntry, KnowledgeLineage, LineageVersion, WorkItemLineage } from '@/core/api/knowledge/assets'
import { fieldsOf } from '@/core/rules/values'
import { flagsOf } from '../company/flags'
import { namedParticipant, personOf } from '../company/participants'
import { secondsOf } from '../employees/runs'
import { isManager } from '../http/membership'
import type { Call } from '../http/route'
import { approvalsFor } from '../inbox/approval-views'
import { itemInSight, known, maySeeKnowledge } from '../knowledge/access'
import type { KnowledgeRecord } from '../knowledge/records'
import { newestFirst } from '../time'
import { sourceOf, toWorkItem } from '../work/item-views'
import { runsOf } from '../work/work-items'
import {
  citing,
  documentsFor,
  fileAssetsOf,
  inSight,
  knowledgeOf,
  nameOnly,
  projectName,
  runTotals,
  toDocumentAsset,
  toKnowledgeAsset,
  toPastWork,
  toRef,
  workItemRef,
} from './views'

const MAX_AUDIT_ENTRIES = 200
const MAX_CITING = 200
const MAX_RUNS = 100

/** Oldest first. A plain member reads only their own acts. */
function auditOf(call: Call, objectIds: string[]) {
  const auditScope = isManager(call.member) ? 'all' : 'mine'
  const rows = call.db.audit
    .by('company', call.company.id)
    .filter(
      ({ objectId, actorId }) =>
        objectIds.includes(objectId ?? '') && (auditScope === 'all' || actorId === call.user.id),
    )
    .sort((a, b) => a.at.localeCompare(b.at))
  const audit = rows.slice(-MAX_AUDIT_ENTRIES).map(({ id, at, kind, actorId, detail }): AssetAuditEntry => {
    const { from, to, assetKind, version, restoredVersion, source } = fieldsOf(detail) as AssetAuditEntry['detail']
    const actor = personOf(call, call.company.id, actorId)
    return {
      id,
      at,
      kind,
      detail: { from, to, assetKind, version, restoredVersion, source },
      actor: actor ? { id: actor.id, name: actor.name, kind: actor.kind } : null,
    }
  })
  return { audit, auditScope, auditTruncated: rows.length > audit.length } as const
}

function toVersion(call: Call, item: KnowledgeRecord): LineageVersion {
  const { id, version, status, title, createdAt } = item
  const who = (personId?: string) => (personId ? namedParticipant(call, personId) : null)
  return {
    id,
    version,
    status,
    title,
    createdAt,
    proposedBy: namedParticipant(call, item.proposedBy),
    confidence: item.confidence ?? null,
    reviewedAt: item.reviewedAt ?? null,
    reviewedBy: who(item.reviewedBy),
    reviewNote: item.reviewNote ?? null,
    publishedAt: item.publishedAt ?? null,
    owner: who(item.ownerId),
    verifiedAt: item.verifiedAt ?? null,
    verifiedBy: who(item.verifiedBy),
    retiredAt: item.retiredAt ?? null,
    supersededBy: item.supersededBy ?? null,
    retiredReason: item.retiredReason ?? null,
  }
}

export function knowledgeLineage(call: Call): KnowledgeLineage {
  const item = itemInSight(call, 'asset_not_found')
  const asset = toKnowledgeAsset(call, item)
  const versions = call.db.knowledge.by('line', item.lineId).filter((each) => maySeeKnowledge(call, each))
  const citedBy = newestFirst(citing(call, item), ({ createdAt }) => createdAt)
  const { type, id } = item.source
  return {
    item: asset,
    source: {
      ...(type !== 'agent' && type !== 'text' && toRef(call, { kind: type, id })),
      type,
      id,
      proposedBy: namedParticipant(call, item.proposedBy),
    },
    project: projectName(call, item.projectId),
    workItem: workItemRef(call, item.workItemId),
    versions: versions.map((each) => toVersion(call, each)).sort((a, b) => b.version - a.version),
    refs: asset.refs,
    citedBy: citedBy.slice(0, MAX_CITING).map(({ id, title, version }) => ({ id, title, version })),
    citedByTruncated: citedBy.length > MAX_CITING,
    ...auditOf(
      call,
      versions.map((each) => each.id),
    ),
  }
}

export function workItemLineage(call: Call): WorkItemLineage {
  const item = known(inSight(call, call.db.workItems.get(call.param('id'))), 'asset_not_found')
  const runs = runsOf(call, item)
  const source = sourceOf(call, item)
  const approvals = approvalsFor(call).filter(({ workItem }) => workItem?.id === item.id)
  const knowledge = flagsOf(call, call.company.id).kovra_knowledge_service ? knowledgeOf(call) : []
  return {
    item: { ...toPastWork(call, item), createdAt: item.createdAt, card: toWorkItem(call, item).card },
    source:
      source &&
      (source.type === 'card'
        ? { type: 'card' }
        : {
            type: 'message',
            visible: source.visible,
            conversationTitle: source.conversationTitle,
            excerpt: source.excerpt,
          }),
    runs: {
      summary: runTotals(runs),
      rows: runs.slice(-MAX_RUNS).map((run) => ({
        id: run.id,
        startedAt: run.startedAt,
        agent: nameOnly(call, run.employeeId),
        status: run.status,
        durationSeconds: run.endedAt ? Math.round(secondsOf(run)) : null,
        linked: run.cause === 'message',
      })),
      truncated: runs.length > MAX_RUNS,
    },
    documents: documentsFor(call, item).map((document) => toDocumentAsset(call, document)),
    files: fileAssetsOf(call, item),
    approvals,
    knowledge: knowledge
      .filter(({ workItemId }) => workItemId === item.id)
      .map(({ id, title, version, status }) => ({ id, title, version, status })),
    ...auditOf(call, [item.id, ...approvals.map(({ id }) => id)]),
  }
}
