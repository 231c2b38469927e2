import type { Iso } from '@/core/api/common'
import type { AssetKind, KnowledgeScope, KnowledgeSource, KnowledgeStatus } from '@/core/api/knowledge/knowledge'
import type { ConsentState } from '@/core/api/knowledge/knowledge-cards'
import { Table } from '../store/table'
import { type OfCompany, ofCompany } from '../store/tables'

export type Scope = Pick<KnowledgeScope, 'type' | 'id'>

/** One version of one piece of knowledge. */
export interface KnowledgeRecord extends OfCompany {
  /** The id of its first version, which all versions share. */
  lineId: string
  version: number
  title: string
  /** Markdown, in the form that a document keeps. */
  content: string
  status: KnowledgeStatus
  source: KnowledgeSource
  scope: Scope
  assetKind: AssetKind
  projectId: string | null
  workItemId: string | null
  /** What it was made from, or cites. The id of a "url" is the address. */
  refs: { kind: 'document' | 'work_item' | 'knowledge_item' | 'message' | 'url'; id: string }[]
  /** A person or an employee. */
  proposedBy: string
  createdAt: Iso
  hits: number
  confidence?: number
  /** Of the document's text when it was proposed. A version without it is written into its document on publishing. */
  draftHash?: string
  linesTidied?: number
  /** Pictures from documents, which its text shows though it has no document, or none any more. */
  fileKeys?: string[]
  /** The person from whose private chat it came. */
  consentedBy?: string
  reviewedBy?: string
  reviewedAt?: Iso
  reviewNote?: string
  /** The knowledge service's refusal. The local stand-in for it gives the same one at every attempt. */
  publishError?: string
  publishedAt?: Iso
  ownerId?: string
  supersedesId?: string
  verifiedBy?: string
  verifiedAt?: Iso
  retiredAt?: Iso
  retiredReason?: string
  supersededBy?: string
}

/** An employee's wish to propose something from a private chat. Only that chat's person sees it. */
export interface ConsentRecord extends OfCompany {
  userId: string
  employeeId: string
  title: string
  content: string
  scope: Scope
  state: ConsentState
  /** The knowledge that it would change, whose title it must keep. */
  lineId?: string
  /** What it became. */
  itemId?: string
  createdAt: Iso
}

export const tables = () => ({
  knowledge: new Table<KnowledgeRecord, 'company' | 'line'>({
    company: (item) => item.companyId,
    line: (item) => item.lineId,
  }),
  consents: ofCompany<ConsentRecord>(),
})
