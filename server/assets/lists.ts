import type { Iso } from '@/core/api/common'
import type { AssetListName, AssetPage, AssetRows } from '@/core/api/knowledge/assets'
import type { AssetKind } from '@/core/api/knowledge/knowledge'
import { isOneOf } from '@/core/rules/values'
import { departmentAndAbove, headsDepartment } from '../company/departments'
import { flagsOf } from '../company/flags'
import { employeesOf } from '../company/participants'
import { documentsOf } from '../documents/documents'
import type { DocumentRecord } from '../documents/records'
import { isManager, memberOf } from '../http/membership'
import { limitIn } from '../http/operator'
import { forbidden, invalid } from '../http/refusal'
import type { Call } from '../http/route'
import { pairId } from '../ids'
import { requireKnowledge } from '../knowledge/access'
import {
  fileAssetsOf,
  inSight,
  knowledgeOf,
  skillAssetsOf,
  toDocumentAsset,
  toKnowledgeAsset,
  toTaskAsset,
  workItemRef,
} from './views'

/** What the filters go by. Its row is made only if it reaches the page. */
interface Entry {
  key: string
  text: string
  at: Iso
  projectId?: string | null
  departmentId?: string | null
  scopeType?: string
  isCancelled?: boolean
  row(): AssetRows[AssetListName]
}

const hasKnowledge = (call: Call) => flagsOf(call, call.company.id).kovra_knowledge_service
const workItemsOf = (call: Call) =>
  call.db.workItems.by('company', call.company.id).filter((item) => inSight(call, item))
const departmentOf = (call: Call, id: string | null) =>
  (call.db.employees.get(id) ?? memberOf(call, call.company.id, id ?? ''))?.departmentId

export const isOffered = (call: Call, list: AssetListName) =>
  list === 'skills' ? isManager(call.member) : list !== 'knowledge' || hasKnowledge(call)

function knowledgeEntries(call: Call, kind?: AssetKind): Entry[] {
  const items = hasKnowledge(call) ? knowledgeOf(call) : []
  return items
    .filter(({ status, assetKind }) => status === 'published' && assetKind === (kind ?? assetKind))
    .map((item) => ({
      key: item.id,
      text: item.title,
      at: item.createdAt,
      projectId: item.scope.type === 'project' ? item.scope.id : item.projectId,
      departmentId: item.scope.type === 'department' ? item.scope.id : departmentOf(call, item.proposedBy),
      scopeType: item.scope.type,
      row: () => toKnowledgeAsset(call, item, items),
    }))
}

const documentEntries = (call: Call, belongs: (document: DocumentRecord) => unknown): Entry[] =>
  documentsOf(call)
    .filter(belongs)
    .map((document) => ({
      key: document.id,
      text: document.title,
      at: document.createdAt,
      projectId: document.projectId,
      departmentId: departmentOf(call, document.createdBy),
      row: () => toDocumentAsset(call, document),
    }))

const labelled = (kind: AssetKind) => (call: Call) => [
  ...knowledgeEntries(call, kind),
  ...documentEntries(call, ({ assetKind }) => assetKind === kind),
]

const LISTS: Record<AssetListName, (call: Call) => Entry[]> = {
  knowledge(call) {
    requireKnowledge(call)
    return knowledgeEntries(call)
  },
  decisions: labelled('decision'),
  sops: labelled('sop'),
  'task-history': (call) =>
    workItemsOf(call).flatMap((item) => {
      const { id: key, title: text, endedAt: at, projectId, ownerId, status } = item
      const row = () => toTaskAsset(call, item)
      return at
        ? {
            key,
            text,
            at,
            projectId,
            departmentId: departmentOf(call, ownerId),
            isCancelled: status === 'cancelled',
            row,
          }
        : []
    }),
  deliverables: (call) => [
    ...documentEntries(call, ({ workItemId }) => workItemRef(call, workItemId)),
    ...(call.query('include') === 'files' ? workItemsOf(call) : []).flatMap((item) =>
      fileAssetsOf(call, item).map((file) => ({
        // The same file may be delivered for several pieces of work.
        key: pairId(file.id, item.id),
        text: file.name,
        at: file.createdAt,
        projectId: item.projectId,
        departmentId: departmentOf(call, item.ownerId),
        row: () => file,
      })),
    ),
  ],
  skills(call) {
    if (!isManager(call.member)) throw forbidden('Only owners and admins can see this', 'asset_admin_only')
    const projectId = call.query('projectId')
    const team = call.db.projects.get(projectId)?.members ?? []
    return employeesOf(call, call.company.id).flatMap((employee) =>
      skillAssetsOf(call, employee).map((skill) => ({
        key: `${employee.id}:${skill.path}`,
        text: `${skill.name} ${skill.description} ${employee.name}`,
        at: '',
        projectId: team.some(({ id }) => id === employee.id) ? projectId : null,
        departmentId: employee.departmentId,
        row: () => skill,
      })),
    )
  },
}

function timeIn(call: Call, name: string): Iso | undefined {
  const text = call.query(name)
  if (text && Number.isNaN(Date.parse(text))) throw invalid(`${name} is not a time`, 'invalid_time')
  return text && new Date(text).toISOString()
}

function filterOf(call: Call): (entry: Entry) => boolean {
  const [q, projectId, departmentId, scopeType] = ['q', 'projectId', 'departmentId', 'scopeType'].map((name) =>
    call.query(name),
  )
  const [from, to] = [timeIn(call, 'from'), timeIn(call, 'to')]
  if (from && to && from >= to) throw invalid('The start must be before the end', 'invalid_time')
  if (scopeType && !isOneOf(['company', 'department', 'position', 'project'], scopeType))
    throw invalid('That scope is not valid', 'invalid_scope')
  if (departmentId && !isManager(call.member) && !headsDepartment(call, call.member, departmentId))
    throw forbidden('You may not filter by this department', 'asset_filter_forbidden')

  return (entry) =>
    (!q || entry.text.toLowerCase().includes(q.toLowerCase())) &&
    (!projectId || entry.projectId === projectId) &&
    (!departmentId || departmentAndAbove(call, entry.departmentId).some(({ id }) => id === departmentId)) &&
    (!scopeType || entry.scopeType === scopeType) &&
    (!from || entry.at >= from) &&
    (!to || entry.at < to)
}

/** Newest first. The cursor is the last row of the page before, so new rows shift nothing. */
export function listAssets(call: Call, list: AssetListName): AssetPage<AssetRows[AssetListName]> {
  const matching = LISTS[list](call).filter(filterOf(call))
  const shown = matching
    .filter(({ isCancelled }) => !isCancelled || call.query('includeCancelled'))
    .sort((a, b) => b.at.localeCompare(a.at) || a.key.localeCompare(b.key))
  const cursor = call.query('cursor')
  const start = shown.findIndex(({ key }) => key === cursor) + 1
  if (cursor && start === 0) throw invalid('The list has changed', 'invalid_cursor')
  const end = start + limitIn(call, 30)
  return {
    rows: shown.slice(start, end).map(({ row }) => row()),
    nextCursor: (end < shown.length && shown[end - 1]?.key) || null,
    cancelledCount: matching.length - shown.length,
  }
}
