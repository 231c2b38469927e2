// The asset centre stores nothing: each row is read where the thing lives, with the right that holds there.
import type {
  AssetRef,
  DocumentAsset,
  FileAsset,
  KnowledgeAsset,
  RunTotals,
  SkillAsset,
  TaskAsset,
} from '@/core/api/knowledge/assets'
import { markdownExcerpt } from '@/core/format/excerpts'
import { frontMatterEnd, stripFrontMatter } from '@/core/rules/knowledge/front-matter'
import { sumOf } from '@/core/rules/lists'
import type { App } from '../app'
import { namedParticipant, nameOf, personOf } from '../company/participants'
import { maySeeRecord, projectInSight } from '../company/project-access'
import { documentsOf } from '../documents/documents'
import type { DocumentRecord } from '../documents/records'
import { previewOf } from '../documents/text'
import { templateOf } from '../employees/administration'
import type { EmployeeRecord, RunRecord } from '../employees/records'
import { secondsOf } from '../employees/runs'
import { skillsOf } from '../employees/work-methods'
import { isManager } from '../http/membership'
import type { Call } from '../http/route'
import { documentOf, mayReview, maySeeKnowledge, toScope } from '../knowledge/access'
import type { KnowledgeRecord } from '../knowledge/records'
import { toConversationRef, wordsOf } from '../messaging/views'
import { filesOf } from '../work/item-views'
import type { WorkItemRecord } from '../work/records'
import { runsOf } from '../work/work-items'

export const nameOnly = (app: App, id: string | null | undefined) => (id ? { name: nameOf(app, id) ?? id } : null)

export function projectName(call: Call, id: string | null | undefined) {
  const project = projectInSight(call, id)
  return project ? { name: project.name } : null
}

/** A record of this company, unless it is hidden from the caller. */
export const inSight = <Record extends { companyId: string; projectId?: string | null }>(
  call: Call,
  record: Record | undefined,
) => (record && maySeeRecord(call, record) ? record : undefined)

export function workItemRef(call: Call, id: string | null | undefined) {
  const item = inSight(call, call.db.workItems.get(id))
  return item ? { id: item.id, title: item.title } : null
}

/** What is hidden reads the same as what is gone. */
export function toRef(call: Call, { kind, id }: KnowledgeRecord['refs'][number]): AssetRef {
  const { db, user } = call
  if (kind === 'url') return { kind, id }
  if (kind === 'knowledge_item') {
    const item = db.knowledge.get(id)
    return item && maySeeKnowledge(call, item)
      ? { kind, id, visible: true, title: item.title, version: item.version }
      : { kind, id, visible: false }
  }
  if (kind === 'message') {
    const message = db.messages.get(id)
    const chat = db.conversations.get(message?.conversationId)
    if (!message || !chat?.members.includes(user.id)) return { kind, id, visible: false }
    return {
      kind,
      id,
      visible: true,
      conversationTitle: toConversationRef(call, chat, user.id).title,
      excerpt: markdownExcerpt(wordsOf(call, message), 120),
    }
  }
  const title = kind === 'document' ? inSight(call, db.documents.get(id))?.title : workItemRef(call, id)?.title
  return { kind, id, exists: title !== undefined, title }
}

export const knowledgeOf = (call: Call) =>
  call.db.knowledge.by('company', call.company.id).filter((item) => maySeeKnowledge(call, item))

/** Published items that name any version of this one. */
export function citing(call: Call, { lineId }: KnowledgeRecord, among = knowledgeOf(call)): KnowledgeRecord[] {
  const namesIt = ({ kind, id }: KnowledgeRecord['refs'][number]) =>
    kind === 'knowledge_item' && call.db.knowledge.get(id)?.lineId === lineId
  return among.filter((item) => item.status === 'published' && item.lineId !== lineId && item.refs.some(namesIt))
}

export function toKnowledgeAsset(call: Call, item: KnowledgeRecord, among?: KnowledgeRecord[]): KnowledgeAsset {
  const { id, title, assetKind, source, createdAt, version, ownerId, hits } = item
  return {
    id,
    title,
    assetKind,
    createdAt,
    version,
    hits,
    origin: 'knowledge',
    scope: toScope(call, item.scope),
    source: { type: source.type },
    sourceTitle: inSight(call, documentOf(call, item))?.title ?? null,
    owner: ownerId ? namedParticipant(call, ownerId) : null,
    verifiedAt: item.verifiedAt ?? null,
    refs: item.refs.map((ref) => toRef(call, ref)),
    citedBy: citing(call, item, among).length,
    preview: previewOf(item.content),
    canLabel: mayReview(call, call.member, item.scope),
  }
}

export const toDocumentAsset = (call: Call, document: DocumentRecord): DocumentAsset => ({
  origin: 'document',
  id: document.id,
  title: document.title,
  assetKind: document.assetKind ?? null,
  createdBy: nameOnly(call, document.createdBy),
  project: projectName(call, document.projectId),
  workItem: workItemRef(call, document.workItemId),
  createdAt: document.createdAt,
  canLabel: isManager(call.member),
})

export const documentsFor = (call: Call, item: WorkItemRecord) =>
  documentsOf(call).filter(({ workItemId }) => workItemId === item.id)

/** One that was delivered into a conversation is listed only for those who are in it. */
export function fileAssetsOf(call: Call, item: WorkItemRecord): FileAsset[] {
  const wasSent = (key: string) => item.files.some((entry) => entry.key === key && entry.messageId)
  return filesOf(call, item, 'result')
    .filter(({ id, conversation }) => conversation.id || !wasSent(id))
    .map((file) => ({
      ...file,
      origin: 'file',
      createdBy: file.createdBy ?? null,
      project: projectName(call, item.projectId),
      workItem: { id: item.id, title: item.title },
    }))
}

export function runTotals(runs: readonly RunRecord[]): RunTotals {
  const count = (wanted: RunRecord['status']) => runs.filter(({ status }) => status === wanted).length
  const activeSeconds = Math.round(sumOf(runs, secondsOf))
  return {
    total: runs.length,
    completed: count('completed'),
    failed: count('failed'),
    cancelled: count('cancelled'),
    activeSeconds,
  }
}

export const toPastWork = (call: Call, { id, title, status, ownerId, projectId, endedAt }: WorkItemRecord) => ({
  id,
  title,
  status,
  endedAt,
  owner: nameOnly(call, ownerId),
  project: projectName(call, projectId),
})

export const toTaskAsset = (call: Call, item: WorkItemRecord): TaskAsset => ({
  ...toPastWork(call, item),
  runs: runTotals(runsOf(call, item)),
  deliverables: documentsFor(call, item).length + fileAssetsOf(call, item).length,
})

/** Its own line in the front matter, else its first heading. The rest of a skill is never listed. */
function descriptionOf(body: string): string {
  const lines = body.split(/\r?\n/)
  const declared = lines.slice(0, frontMatterEnd(lines)).find((line) => line.startsWith('description:'))
  return (declared?.slice('description:'.length) ?? /^#+ (.*)/m.exec(stripFrontMatter(body))?.[1] ?? '').trim()
}

/** A skill is a folder under "skills". */
export function skillAssetsOf(call: Call, employee: EmployeeRecord): SkillAsset[] {
  const agent = personOf(call, employee.companyId, employee.id)
  const files = skillsOf(call, employee)
  const names = new Set(files.flatMap(({ path }) => /^skills\/([^/]+)\//.exec(path)?.[1] ?? []))
  if (!agent) return []
  return [...names].map((name) => {
    const own = files.filter(({ path }) => path.startsWith(`skills/${name}/`))
    const fromTemplate = own.filter(({ origin }) => origin === 'template').length
    const blueprint = fromTemplate > 0 && employee.blueprint
    return {
      agent,
      name,
      path: `skills/${name}`,
      source: fromTemplate === 0 ? 'custom' : fromTemplate === own.length ? 'template' : 'template_modified',
      description: descriptionOf(own.find(({ path }) => path.endsWith('/SKILL.md'))?.body ?? ''),
      blueprint: blueprint
        ? { id: blueprint.id, version: blueprint.version, name: templateOf(call, employee)?.name ?? '' }
        : null,
    }
  })
}
