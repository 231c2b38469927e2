import type { DocumentList, DocumentRow, DocumentSummary } from '@/core/api/knowledge/documents'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import { maySeeProject, projectAudience, recordInSight } from '../company/project-access'
import type { Body } from '../http/body'
import { requireManager } from '../http/membership'
import { createOnce } from '../http/once'
import { type Call, inCompany } from '../http/route'
import { newId } from '../ids'
import { myConversation, requireActiveProject } from '../messaging/access'
import { newestFirst, now } from '../time'
import type { DocumentRecord } from './records'

export const documentsOf = (call: Call) =>
  newestFirst(
    call.db.documents.by('company', call.company.id).filter(({ projectId }) => maySeeProject(call, projectId)),
    ({ updatedAt }) => updatedAt,
  )

function toSummary(document: DocumentRecord): DocumentSummary {
  const { id, title, createdBy, createdAt, updatedAt, conversationId, projectId } = document
  return { id, title, createdBy, createdAt, updatedAt, conversationId, projectId }
}

export function toDocumentRow(app: App, { id, title, updatedAt, projectId, createdBy }: DocumentRecord): DocumentRow {
  const project = app.db.projects.get(projectId)
  const author = nameOf(app, createdBy)
  return {
    id,
    title,
    updatedAt,
    project: project && { name: project.name },
    createdBy: author ? { name: author } : null,
  }
}

function changed(app: App, document: DocumentRecord): DocumentRecord {
  app.hub.emit(projectAudience(app, document), { type: 'doc.changed', documentId: document.id })
  return document
}

function create(call: Call): DocumentRecord {
  const { db, body, company, user } = call
  const conversationId = body.optionalText('conversationId')
  const projectId = conversationId && myConversation(call, conversationId).projectId
  requireActiveProject(call, projectId)
  const made = { createdBy: user.id, updatedBy: user.id, createdAt: now(), updatedAt: now() }
  const title = body.optionalText('title', 200) ?? ''
  return changed(
    call,
    db.documents.put({ id: newId('doc_'), companyId: company.id, title, conversationId, projectId, ...made }),
  )
}

function editable(call: Call): DocumentRecord {
  const document = recordInSight(call, call.db.documents, 'Document')
  requireActiveProject(call, document.projectId ?? null)
  return document
}

export function relayMention(app: App, mentionerId: string, frame: Body): void {
  const document = app.db.documents.get(frame.text('documentId'))
  const readers = document ? projectAudience(app, document).members : []
  if (!document || !readers.includes(mentionerId)) return
  const mentionedIds = frame.texts('mentionedIds')
  const about = {
    documentId: document.id,
    documentTitle: document.title,
    mentionerName: nameOf(app, mentionerId) ?? '',
  }
  app.hub.emit(
    { companyId: document.companyId, members: mentionedIds.filter((id) => readers.includes(id)) },
    { type: 'doc.mention', mentionerId, mentionedIds, ...about },
  )
}

export const documentRoutes = [
  inCompany('GET /documents', (call): DocumentList => ({ documents: documentsOf(call).map(toSummary) })),
  inCompany('GET /documents/:id', (call) => toSummary(recordInSight(call, call.db.documents, 'Document'))),
  inCompany('POST /documents', (call) =>
    toSummary(createOnce(call, 'Document', call.db.documents, () => create(call))),
  ),

  inCompany('PUT /documents/:id', (call) => {
    const patch = { title: call.body.text('title', 200), updatedAt: now(), updatedBy: call.user.id }
    changed(call, call.db.documents.update(editable(call), patch))
  }),

  inCompany('DELETE /documents/:id', (call) => {
    const document = editable(call)
    if (document.createdBy !== call.user.id) requireManager(call.member)
    call.db.documents.remove(changed(call, document))
  }),
]
