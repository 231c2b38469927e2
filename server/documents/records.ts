import type { DocumentSummary } from '@/core/api/knowledge/documents'
import { type OfCompany, ofCompany } from '../store/tables'

export type DocumentRecord = OfCompany & DocumentSummary & { updatedBy: string }

export const tables = () => ({
  documents: ofCompany<DocumentRecord>(),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
