// Documents as the place where knowledge is written.
import type { DocumentKnowledgeState, KnowledgeLibrary, KnowledgeProposal } from '@/core/api/knowledge/knowledge'
import type { App } from '../app'
import { flagsOf } from '../company/flags'
import { namedParticipant } from '../company/participants'
import { maySeeProject, maySeeRecord, projectInSight } from '../company/project-access'
import { createDocument, documentsOf } from '../documents/documents'
import type { DocumentRecord } from '../documents/records'
import { requireEditor, versionsOf } from '../documents/rights'
import { asKeptByDocument, textOf, writeText } from '../documents/text'
import { conflict } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { hashOf } from '../ids'
import {
  documentOf,
  itemInSight,
  known,
  maySeeKnowledge,
  readScope,
  requireKnowledge,
  requireReviewer,
  scopesFor,
  toScope,
} from './access'
import { projectOf, publishedFor, requirePublished } from './items'
import type { KnowledgeRecord } from './records'
import { changeItem, propose, record } from './review'
import { holdsText, lineOf, liveIn, pendingIn, publishedIn } from './versions'
import { toProposal } from './views'

function documentInSight(call: Call, id: string | undefined): DocumentRecord {
  const stored = call.db.documents.get(id)
  const document = known(stored && maySeeRecord(call, stored) && stored, 'document_not_found')
  requireKnowledge(call)
  return document
}

function documentStates(call: Call) {
  const seen = new Set(documentsOf(call).map(({ id }) => id))
  const items = call.db.knowledge.by('company', call.company.id).filter(({ source }) => seen.has(source.id))
  const idsOf = (some: KnowledgeRecord[]) => [...new Set(some.map(({ source }) => source.id))]
  return {
    published: idsOf(items.filter(({ status }) => status === 'published')),
    pending: idsOf(items.filter((item) => item === pendingIn(lineOf(call, item)))),
  }
}

function library(call: Call): KnowledgeLibrary {
  const { db, company } = call
  const [projectId, q = ''] = [call.query('projectId'), call.query('q')]
  const documents = documentsOf(call)
  const matching = documents.filter(
    (document) =>
      (!projectId || (document.projectId ?? 'none') === projectId) &&
      document.title.toLowerCase().includes(q.toLowerCase()),
  )
  const items = flagsOf(call, company.id).kovra_knowledge_service ? publishedFor(call) : undefined
  const { published, pending } = documentStates(call)
  return {
    rows: matching
      .slice(0, Number(call.query('limit')) || 200)
      .map(({ id, title, updatedAt, createdBy, projectId }) => {
        const project = projectInSight(call, projectId)
        return {
          id,
          title,
          updatedAt,
          createdBy: namedParticipant(call, createdBy),
          project: project ? { id: project.id, name: project.name } : null,
        }
      }),
    projects: db.projects
      .by('company', company.id)
      .filter(({ id }) => maySeeProject(call, id))
      .map(({ id, name, color }) => ({
        id,
        name,
        color: color ?? '',
        documentCount: documents.filter((document) => document.projectId === id).length,
        knowledgeCount: items?.filter((item) => projectOf(item) === id).length,
      }))
      .filter(({ documentCount, knowledgeCount }) => documentCount || knowledgeCount),
    total: matching.length,
    promoted: published,
    pendingReview: pending,
  }
}

function documentState(call: Call): DocumentKnowledgeState {
  const document = documentInSight(call, call.param('id'))
  const line = versionsOf(call, document)
  const currentText = textOf(call, document)
  const [published, pending] = [publishedIn(line), pendingIn(line)]
  const live = liveIn(line)
  const holding = (items: KnowledgeRecord[]) => items.findLast((item) => holdsText(item, currentText))
  const matching = holding(live) ?? holding(line)
  const latest = pending ?? published
  const ref = (item?: KnowledgeRecord) => (item ? { id: item.id, version: item.version } : null)
  return {
    published: ref(published),
    pending: ref(pending),
    unsubmitted: live.length > 0 && !holding(live),
    versions: line.toReversed().map(({ id, version, status, createdAt, proposedBy, reviewedBy }) => ({
      id,
      version,
      status,
      createdAt,
      proposedBy: namedParticipant(call, proposedBy),
      reviewedBy: reviewedBy ? namedParticipant(call, reviewedBy) : undefined,
    })),
    matches: matching ? { id: matching.id } : null,
    currentText,
    projectId: document.projectId ?? null,
    defaults: {
      scope: latest && toScope(call, latest.scope),
      assetKind: latest?.assetKind ?? document.assetKind ?? undefined,
    },
  }
}

function promote(call: Call): KnowledgeProposal {
  const document = documentInSight(call, call.body.object('source')?.text('id'))
  requireEditor(call, document)
  const scope = readScope(call)
  const line = versionsOf(call, document)
  const content = textOf(call, document)
  const draft = {
    companyId: document.companyId,
    lineId: line[0]?.lineId,
    title: document.title || (content.match(/[\p{L}\p{N}].{0,40}/u)?.[0] ?? ''),
    content,
    draftHash: hashOf(content),
    source: { type: 'document' as const, id: document.id },
    scope,
    assetKind: (pendingIn(line) ?? publishedIn(line))?.assetKind ?? document.assetKind ?? 'knowledge',
    projectId: document.projectId ?? null,
    workItemId: document.workItemId ?? null,
    proposedBy: call.user.id,
  }
  return toProposal(call, propose(call, draft), scope)
}

/** Gives published knowledge a document, from which its next versions come. */
function bindDocument(call: Call) {
  const item = requirePublished(itemInSight(call))
  requireReviewer(call, item)
  const { companyId, title, content, scope, fileKeys } = item
  const line = lineOf(call, item)
  if (item.source.type === 'document') throw conflict('It has a document', 'knowledge_item_has_document')
  if (pendingIn(line)) throw conflict('A version is in review', 'knowledge_item_pending_version')
  if (scope.type !== 'company' && !(scope.type === 'project' && flagsOf(call, companyId).kovra_project_visibility)) {
    throw conflict('A document would be seen beyond its scope', 'knowledge_document_scope_too_narrow')
  }
  const answer = { dryRun: call.body.flag('dryRun', false), sameAsPublished: asKeptByDocument(content) === content }
  if (answer.dryRun) return answer
  if (!answer.sameAsPublished) throw conflict('A document cannot keep this text', 'document_text_differs')
  const document = createDocument(call, { companyId, title, createdBy: call.user.id, projectId: scope.id, fileKeys })
  writeText(call, document, content, call.user.id)
  for (const version of [...line]) changeItem(call, version, { source: { type: 'document', id: document.id } })
  record(call, 'knowledge_item_bound_to_document', item)
  return answer
}

/** Whoever may read knowledge sees the pictures in its text, also without its document. */
export const showsPictureInKnowledge = (call: Call, key: string): boolean =>
  call.db.knowledge
    .by('company', call.company.id)
    .some(
      (item) =>
        (documentOf(call, item) ?? item).fileKeys?.includes(key) &&
        item.content.includes(key) &&
        maySeeKnowledge(call, item),
    )

/** Knowledge outlives its document, and can be given a new one. */
export function releaseVersions(app: App, document: DocumentRecord): void {
  for (const item of versionsOf(app, document))
    changeItem(app, item, {
      source: { type: 'text', id: item.proposedBy },
      draftHash: undefined,
      fileKeys: document.fileKeys,
    })
}

export const documentRoutes = [
  inCompany('GET /kovra/knowledge', library),
  inCompany('GET /kovra/knowledge/documents/:id/state', documentState),
  inCompany('POST /kovra/knowledge/promote', promote),
  inCompany('POST /kovra/knowledge/items/:id/document', bindDocument),

  inCompany('GET /kovra/knowledge/scopes', (call) => {
    requireKnowledge(call)
    return { options: scopesFor(call).map((scope) => toScope(call, scope)) }
  }),

  inCompany('GET /kovra/knowledge/document-states', (call) => {
    requireKnowledge(call)
    return documentStates(call)
  }),

  inCompany('POST /kovra/knowledge/documents/:id/restore', (call) => {
    const document = documentInSight(call, call.param('id'))
    requireEditor(call, document)
    const item = known(
      versionsOf(call, document).find(({ id }) => id === call.body.text('itemId')),
      'knowledge_item_not_found',
    )
    writeText(call, document, item.content, call.user.id)
    record(call, 'knowledge_document_restored', item)
  }),
]
