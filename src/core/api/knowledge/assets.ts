import type { StoredFile } from '../chat/uploads'
import type { Iso, Named, NameOnly, Rows, Titled } from '../common'
import type { Person } from '../company/participants'
import type { Approval } from '../inbox/approvals'
import { buildQuery, flag, get, path, put } from '../request'
import type { WorkItemStatus } from '../work/work-items'
import type { AssetKind, KnowledgeScope, KnowledgeScopeType, KnowledgeSource, KnowledgeStatus } from './knowledge'

export type DocumentAssetKind = Exclude<AssetKind, 'knowledge'>

export interface KnowledgeAsset extends Titled {
  origin: 'knowledge'
  assetKind: AssetKind
  scope: KnowledgeScope
  source: Pick<KnowledgeSource, 'type'>
  sourceTitle: string | null
  createdAt: Iso
  version: number
  owner: Named | null
  verifiedAt: Iso | null
  refs: AssetRef[]
  citedBy: number
  hits: number
  preview: string
  canLabel: boolean
}

interface Produced {
  createdBy: NameOnly | null
  project: NameOnly | null
  workItem: Titled | null
  createdAt: Iso
}

export interface DocumentAsset extends Titled, Produced {
  origin: 'document'
  assetKind: DocumentAssetKind | null
  canLabel: boolean
}

export interface FileAsset extends StoredFile, Produced {
  origin: 'file'
  conversation: { title: string }
}

export type RunTotals = Record<'total' | 'completed' | 'failed' | 'cancelled' | 'activeSeconds', number>

interface PastWork extends Titled {
  status: WorkItemStatus
  owner: NameOnly | null
  project: NameOnly | null
  endedAt: Iso | null
}

export interface TaskAsset extends PastWork {
  runs: RunTotals
  deliverables: number
}

export interface SkillAsset {
  agent: Person
  path: string
  name: string
  source: 'template' | 'template_modified' | 'custom'
  description: string
  blueprint: (Named & { version: number }) | null
}

/** What each list of the asset center holds. */
export interface AssetRows {
  knowledge: KnowledgeAsset
  decisions: KnowledgeAsset | DocumentAsset
  sops: KnowledgeAsset | DocumentAsset
  'task-history': TaskAsset
  deliverables: DocumentAsset | FileAsset
  skills: SkillAsset
}

export type AssetListName = keyof AssetRows

export interface AssetPage<Row> extends Rows<Row> {
  nextCursor: string | null
  cancelledCount?: number
}

interface Reference {
  id: string
  exists?: boolean
  visible?: boolean
  title?: string
  conversationTitle?: string
  excerpt?: string
}

export interface AssetRef extends Reference {
  kind: 'document' | 'work_item' | 'knowledge_item' | 'message' | 'url'
  version?: number
}

export interface AssetAuditEntry {
  id: string
  at: Iso
  kind: string
  detail: {
    from?: string
    to?: string
    assetKind?: AssetKind | null
    version?: number
    restoredVersion?: number
    source?: string
  }
  actor: Pick<Person, 'id' | 'name' | 'kind'> | null
}

interface Audited {
  audit: AssetAuditEntry[]
  auditScope: 'mine' | 'all'
  auditTruncated?: boolean
}

export interface LineageVersion extends Titled {
  version: number
  status: KnowledgeStatus
  proposedBy: Named
  createdAt: Iso
  confidence: number | null
  reviewedAt: Iso | null
  reviewedBy: Named | null
  reviewNote: string | null
  publishedAt: Iso | null
  owner: Named | null
  verifiedAt: Iso | null
  verifiedBy: Named | null
  retiredAt: Iso | null
  supersededBy: string | null
  retiredReason: string | null
}

export interface KnowledgeLineage extends Audited {
  item: Pick<KnowledgeAsset, 'id' | 'title' | 'assetKind' | 'scope' | 'refs' | 'citedBy' | 'hits'>
  source: KnowledgeSource & Reference & { proposedBy: Named }
  project: NameOnly | null
  workItem: Titled | null
  versions: LineageVersion[]
  refs: AssetRef[]
  citedBy: (Titled & { version: number })[]
  citedByTruncated?: boolean
}

export interface LineageRun {
  id: string
  startedAt: Iso
  agent: NameOnly | null
  status: string
  durationSeconds: number | null
  linked: boolean
}

export interface WorkItemLineage extends Audited {
  item: PastWork & { createdAt: Iso; card: { boardTitle: string; columnTitle: string } | null }
  source: { type: 'card' } | { type: 'message'; visible: boolean; conversationTitle?: string; excerpt?: string } | null
  runs: { summary: RunTotals; rows: LineageRun[]; truncated: boolean }
  documents: Pick<DocumentAsset, 'id' | 'title' | 'assetKind' | 'createdBy'>[]
  files?: FileAsset[]
  approvals: Pick<Approval, 'id' | 'createdAt' | 'kind' | 'status' | 'summary' | 'decidedBy'>[]
  knowledge: Pick<LineageVersion, 'id' | 'title' | 'version' | 'status'>[]
}

export interface AssetFilter {
  cursor?: string | null
  limit?: number
  q?: string
  projectId?: string
  departmentId?: string
  scopeType?: KnowledgeScopeType
  from?: Iso
  /** Exclusive. */
  to?: Iso
  includeCancelled?: boolean
  include?: 'files'
}

function assetQuery({ cursor, limit, q, projectId, departmentId, scopeType, from, to, ...extras }: AssetFilter = {}) {
  const includeCancelled = flag(extras.includeCancelled)
  return buildQuery({
    cursor,
    limit,
    q,
    projectId,
    departmentId,
    scopeType,
    from,
    to,
    includeCancelled,
    include: extras.include,
  })
}

export const assetCenter = () =>
  get<{ role: string; lists: { list: AssetListName; available: boolean }[] }>('/kovra/assets')
export const assetList = <List extends AssetListName>(list: List, filter?: AssetFilter) =>
  get<AssetPage<AssetRows[List]>>(`/kovra/assets/${list}${assetQuery(filter)}`)
export const knowledgeLineage = (itemId: string) =>
  get<KnowledgeLineage>(path`/kovra/assets/knowledge/${itemId}/lineage`)
export const workItemLineage = (workItemId: string) =>
  get<WorkItemLineage>(path`/kovra/assets/work-items/${workItemId}/lineage`)
export const labelKnowledge = (itemId: string, assetKind: AssetKind) =>
  put(path`/kovra/assets/knowledge/${itemId}/kind`, { assetKind })
export const labelDocument = (documentId: string, assetKind: DocumentAssetKind | null) =>
  put(path`/kovra/assets/documents/${documentId}/kind`, { assetKind })
