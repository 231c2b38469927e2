import type { DocumentAssetKind } from '@/core/api/knowledge/assets'
import type { DocumentPermissions, DocumentSummary } from '@/core/api/knowledge/documents'
import { Table } from '../store/table'
import { type OfCompany, ofCompany } from '../store/tables'

export interface DocumentRecord extends OfCompany, DocumentSummary {
  updatedBy: string
  /** Without it, the default rule of its kind holds. */
  editors?: DocumentPermissions['setting']
  /** While it names a chat, only that chat's members know of the document. */
  onlyInChat?: string
  /** The work that it was delivered for. */
  workItemId?: string | null
  assetKind?: DocumentAssetKind | null
  /** Pictures that an editor put in and was entitled to: whoever sees the document may renew their addresses. */
  fileKeys?: string[]
  /** What an employee is about to write, once somebody opens the document. */
  awaitedText?: { employeeId: string; text: string } | null
}

/** A document's text is the sum of its Yjs updates. */
interface DocumentUpdateRecord extends OfCompany {
  documentId: string
  updateB64: string
}

export const tables = () => ({
  documents: ofCompany<DocumentRecord>(),
  documentUpdates: new Table<DocumentUpdateRecord, 'document'>({ document: (update) => update.documentId }),
})
