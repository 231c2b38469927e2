import type { Iso, Named, NameOnly, Rows, Titled } from '../common'
import { buildQuery, get, path, post } from '../request'

export type KnowledgeStatus = 'candidate' | 'approved' | 'published' | 'rejected' | 'retired'
export type AssetKind = 'knowledge' | 'decision' | 'sop'
export type KnowledgeScopeType = 'company' | 'department' | 'position' | 'project'

/** Whom a piece of knowledge is for. */
export interface KnowledgeScope {
  type: KnowledgeScopeType
  id: string | null
  name?: string
}

export interface KnowledgeSource {
  type: 'document' | 'work_item' | 'message' | 'agent' | 'text'
  id: string
}

export interface DiffLine {
  op: 'same' | 'add' | 'del'
  text: string
}

/** The published version that a proposal would replace. */
export interface Supersedes {
  itemId: string
  version: number
  majorRewrite: boolean
  keptRatio: number
  headingChanged: boolean
  diff?: DiffLine[]
}

export interface KnowledgeItem extends Titled {
  /** Not in lists. */
  content?: string
  preview: string
  status: KnowledgeStatus
  version: number
  source: KnowledgeSource
  scope: KnowledgeScope
  assetKind?: AssetKind
  proposedBy: { id: string; name?: string }
  owner?: Named
  verifiedAt: Iso | null
  hits: number
  createdAt: Iso
  confidence: number | null
  reviewNote: string | null
  supersedes: Supersedes | null
  supersededBy?: string | null
  retiredReason: string | null
  publishError: string | null
  canReview: boolean
  canManage: boolean
  canRevert: { toVersion: number } | null
  privateDm: { state: string; consentedBy: Named } | null
  textTidied: { linesChanged: number } | null
}

export interface KnowledgeProposal {
  item: KnowledgeItem
  deduplicated: boolean
  scopeKept?: boolean
}

export interface KnowledgeLibrary
  extends Rows<Titled & { project: Named | null; createdBy: NameOnly; updatedAt: Iso }> {
  projects: (Named & { color: string; documentCount: number; knowledgeCount?: number })[]
  total: number
  /** Document ids. */
  promoted: string[]
  pendingReview: string[]
}

export interface KnowledgePage extends Rows<KnowledgeItem> {
  nextCursor: string | null
  reviewCount: number
}

interface Excerpt {
  id: string
  excerpt: string
  author: NameOnly
  at: Iso
}

export interface WorkItemKnowledgeSources {
  workItem: { title: string; projectId: string | null }
  documents: (Titled & { updatedAt: Iso })[]
  sourceMessage: (Excerpt & { conversationTitle: string }) | null
  comments: Excerpt[]
  extractable: boolean
}

export interface KnowledgeExtraction {
  documentIds: string[]
  messageIds: string[]
  commentIds: string[]
  note?: string
  title?: string
  scope: KnowledgeScope
}

interface VersionRef {
  id: string
  version: number
}

export interface DocumentKnowledgeState {
  published: VersionRef | null
  pending: VersionRef | null
  unsubmitted: boolean
  versions: (VersionRef & { status: KnowledgeStatus; proposedBy: Named; reviewedBy?: Named; createdAt: Iso })[]
  /** The version that the document's text equals. */
  matches: { id: string } | null
  currentText: string
  projectId: string | null
  defaults: { scope?: KnowledgeScope; assetKind?: AssetKind }
}

export interface RewriteOptions {
  confirmMajorRewrite?: boolean
}

type ItemFilter = 'review' | 'mine' | 'published'
type ItemNarrowing = { project?: string; withoutDocument?: boolean }

const item = (id: string) => path`/kovra/knowledge/items/${id}`

export const knowledge = ({ projectId, q, limit }: { projectId?: string; q?: string; limit?: number } = {}) =>
  get<KnowledgeLibrary>(`/kovra/knowledge${buildQuery({ projectId, q, limit })}`)
export const knowledgeScopes = () => get<{ options: KnowledgeScope[] }>('/kovra/knowledge/scopes')
export const proposeKnowledge = (source: KnowledgeSource, scope: KnowledgeScope, projectId?: string | null) =>
  post<KnowledgeProposal>('/kovra/knowledge/promote', { source, scope, projectId: projectId ?? undefined })
export const workItemKnowledgeSources = (workItemId: string) =>
  get<WorkItemKnowledgeSources>(path`/kovra/knowledge/work-items/${workItemId}/sources`)
export const extractKnowledge = (workItemId: string, request: KnowledgeExtraction) =>
  post<KnowledgeProposal>(path`/kovra/knowledge/work-items/${workItemId}/extract`, request)
export function knowledgeItems(
  filter: ItemFilter,
  q?: string,
  cursor?: string | null,
  limit?: number,
  { project, withoutDocument }: ItemNarrowing = {},
) {
  const query = buildQuery({ filter, q, cursor, limit, project, withoutDocument: withoutDocument || null })
  return get<KnowledgePage>(`/kovra/knowledge/items${query}`)
}
export const knowledgeItem = (id: string) => get<{ item: KnowledgeItem }>(item(id))
export const bindKnowledgeDocument = (id: string, binding: { dryRun?: boolean }) =>
  post<{ dryRun: boolean; sameAsPublished: boolean }>(`${item(id)}/document`, binding)
export const reviseKnowledge = (id: string, content: string) =>
  post<KnowledgeProposal>(`${item(id)}/revise`, { content })
export const approveKnowledge = (id: string, options?: RewriteOptions) =>
  post(`${item(id)}/approve`, { confirmMajorRewrite: options?.confirmMajorRewrite || undefined })
export const rejectKnowledge = (id: string, reason: string) => post(`${item(id)}/reject`, { reason })
export const verifyKnowledge = (id: string) => post(`${item(id)}/verify`, {})
export const revertKnowledge = (id: string, reason?: string) =>
  post<{ item: KnowledgeItem; restored: { version: number } }>(`${item(id)}/revert`, { reason: reason || undefined })
export const retireKnowledge = (id: string, reason?: string | null) =>
  post<{ upstreamDeleted: boolean }>(`${item(id)}/retire`, { reason: reason ?? undefined })
export const documentKnowledgeState = (documentId: string) =>
  get<DocumentKnowledgeState>(path`/kovra/knowledge/documents/${documentId}/state`)
export const documentKnowledgeStates = () =>
  get<{ published: string[]; pending: string[] }>('/kovra/knowledge/document-states')
export const restoreDocumentVersion = (documentId: string, itemId: string) =>
  post(path`/kovra/knowledge/documents/${documentId}/restore`, { itemId })
