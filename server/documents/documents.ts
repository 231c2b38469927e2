import type { DocumentList, DocumentRow, DocumentSummary } from '@/core/api/knowledge/documents'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import { maySeeRecord, projectInSight, recordInSight } from '../company/project-access'
import { Hook } from '../hooks'
import { createOnce } from '../http/once'
import { refused } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { newId } from '../ids'
import { myConversation, requireActiveProject } from '../messaging/access'
import { newestFirst, now } from '../time'
import type { DocumentRecord } from './records'
import { mayManage, requireEditor } from './rights'
import { announceDocument } from './rooms'

export const onDocumentDeleted = new Hook<(app: App, document: DocumentRecord) => void>()

export const documentsOf = (call: Call) =>
  newestFirst(
    call.db.documents.by('company', call.company.id).filter((each) => maySeeRecord(call, each)),
    ({ updatedAt }) => updatedAt,
  )

function toSummary(document: DocumentRecord): DocumentSummary {
  const { id, title, createdBy, createdAt, updatedAt, conversationId, projectId } = document
  return { id, title, createdBy, createdAt, updatedAt, conversationId, projectId }
}

export function toDocumentRow(call: Call, { id, title, updatedAt, projectId, createdBy }: DocumentRecord): DocumentRow {
  const project = projectInSight(call, projectId)
  const author = nameOf(call, createdBy)
  return {
    id,
    title,
    updatedAt,
    project: project && { name: project.name },
    createdBy: author ? { name: author } : null,
  }
}

type DocumentDraft = Pick<DocumentRecord, 'companyId' | 'title' | 'createdBy'> & Partial<DocumentRecord>

export function createDocument(app: App, draft: DocumentDraft): DocumentRecord {
  const made = { id: newId('doc_'), updatedBy: draft.createdBy, createdAt: now(), updatedAt: now() }
  return announceDocument(app, app.db.documents.put({ ...made, conversationId: null, projectId: null, ...draft }))
}

function create(call: Call): DocumentRecord {
  const { body, company, user } = call
  const conversationId = body.optionalText('conversationId')
  const projectId = conversationId && myConversation(call, conversationId).projectId
  requireActiveProject(call, projectId)
  const title = body.optionalText('title', 200) ?? ''
  return createDocument(call, { companyId: company.id, createdBy: user.id, title, conversationId, projectId })
}

export const documentRoutes = [
  inCompany('GET /documents', (call): DocumentList => ({ documents: documentsOf(call).map(toSummary) })),
  inCompany('GET /documents/:id', (call) => toSummary(recordInSight(call, call.db.documents, 'Document'))),
  inCompany('POST /documents', (call) =>
    toSummary(createOnce(call, 'Document', call.db.documents, () => create(call))),
  ),

  inCompany('PUT /documents/:id', (call) => {
    const patch = { title: call.body.text('title', 200), updatedAt: now(), updatedBy: call.user.id }
    const document = recordInSight(call, call.db.documents, 'Document')
    requireEditor(call, document)
    announceDocument(call, call.db.documents.update(document, patch))
  }),

  inCompany('DELETE /documents/:id', (call) => {
    const document = recordInSight(call, call.db.documents, 'Document')
    if (!mayManage(call.member, document)) throw refused('author_or_manager_only')
    call.db.documentUpdates.remove(call.db.documentUpdates.by('document', document.id))
    call.db.documents.remove(announceDocument(call, document))
    onDocumentDeleted.run(call, document)
  }),
]
