import type {
  AssetKind,
  KnowledgeItem,
  KnowledgeScope,
  KnowledgeStatus,
  Supersedes,
} from '../../api/knowledge/knowledge'
import type { Translate } from '../../i18n'
import { dotted } from '../lists'
import type { Tone } from '../tone'
import { clamp, fieldsOf, isFiniteNumber } from '../values'

export const KNOWLEDGE_STATUS_TONES: Record<KnowledgeStatus, Tone> = {
  candidate: 'amber',
  approved: 'blue',
  rejected: 'red',
  published: 'green',
  retired: 'gray',
}

export const REVIEW_CARD_KINDS: readonly AssetKind[] = ['sop', 'decision', 'knowledge']
export const reviewKindKey = (kind: AssetKind) => `kr.kind.${kind}` as const

/** Rules and decisions stand in every session of the employees that they are for; reference is only looked up. */
export const reviewImpactText = (t: Translate, kind: AssetKind, n: number) =>
  kind === 'knowledge' ? null : t('kr.impact', { n })

/** An approved item still waits: it is not published yet. */
export const isReviewPending = ({ status }: { status: KnowledgeStatus }) =>
  status === 'candidate' || status === 'approved'

export const scopeKey = ({ type, id }: KnowledgeScope) => `${type}:${id ?? ''}`

export function knowledgeScopeLabel(t: Translate, { type, id, name }: KnowledgeScope): string {
  const label = t(`kn.scope.${type}`)
  return type === 'company' ? label : `${label} · ${name || id || t('kn.scope.hidden')}`
}

/** The scope that a form starts with. */
export function knowledgeScopeSelection(
  projectId: string | null | undefined,
  allowed: readonly KnowledgeScope[],
  explicit?: KnowledgeScope | null,
) {
  if (explicit) return { key: scopeKey(explicit), fromProject: false }
  const project = projectId && allowed.find(({ type, id }) => type === 'project' && id === projectId)
  return project ? { key: scopeKey(project), fromProject: true } : { key: 'company:', fromProject: false }
}

type Editable = Pick<KnowledgeItem, 'title' | 'content'>

/** Only what has changed; a field that was emptied stays as it is. */
export function knowledgeEditPatch(item: Editable, { title, content }: Editable): Partial<Editable> {
  const patch: Partial<Editable> = {}
  if (title.trim() && title.trim() !== item.title) patch.title = title.trim()
  if (content?.trim() && content !== item.content) patch.content = content
  return patch
}

export function privateDmConsentLine(t: Translate, { privateDm }: KnowledgeItem): string | null {
  const person = privateDm?.state === 'given' && privateDm.consentedBy
  return person ? t('kn.meta.privateDm', { name: person.name || person.id }) : null
}

export const knowledgeTidyNote = (t: Translate, item: KnowledgeItem) =>
  item.textTidied && isReviewPending(item) ? t('kn.tidy.note', { n: item.textTidied.linesChanged }) : null

/** "narrow": a document would show the item to more people than its scope does. */
export function knowledgeDocumentAction(
  { source, status, canReview, scope }: KnowledgeItem,
  projectScopeAllowed: boolean,
) {
  if (source.type === 'document') return 'open'
  if (status !== 'published') return null
  if (!canReview) return 'missing'
  return scope.type === 'company' || (scope.type === 'project' && projectScopeAllowed) ? 'create' : 'narrow'
}

export function projectKnowledgeCountLabel(
  t: Translate,
  project: { documentCount: number; knowledgeCount?: number | null },
) {
  const { documentCount: docs, knowledgeCount: items } = project
  if (!isFiniteNumber(items)) return { label: String(docs), title: undefined }
  const parts = [
    (docs > 0 || items === 0) && t('kn.projectCount.docs', { n: docs }),
    items > 0 && t('kn.projectCount.knowledge', { n: items }),
  ]
  return { label: dotted(...parts), title: t('kn.projectCount.title', { docs, items }) }
}

const keptPercent = (ratio: unknown) => (isFiniteNumber(ratio) ? clamp(Math.round(ratio * 100), 0, 100) : 0)

type Revision = Pick<KnowledgeItem, 'status' | 'supersedes'>
type Replaced = Pick<Supersedes, 'version' | 'keptRatio'>

const rewriteFigures = ({ version, keptRatio }: Replaced) => ({ v: version, pct: keptPercent(keptRatio) })

export const isMajorRewrite = (item: Revision) => isReviewPending(item) && item.supersedes?.majorRewrite === true

export function majorRewriteNote(t: Translate, item: Revision): string | null {
  if (!item.supersedes || !isMajorRewrite(item)) return null
  return t(
    item.supersedes.headingChanged ? 'kn.rewrite.noteHeading' : 'kn.rewrite.note',
    rewriteFigures(item.supersedes),
  )
}

export const majorRewriteConfirmText = (t: Translate, replaced: Replaced | null | undefined) =>
  replaced ? t('kn.rewrite.confirmBody', rewriteFigures(replaced)) : t('kn.rewrite.confirmBodyUnknown')

/** From the flat fields of an answer, whose switches are 1 and 0. */
export function majorRewriteInfo(fields: unknown) {
  const { majorRewrite, supersedesVersion, keptRatio } = fieldsOf(fields)
  return majorRewrite === 1 && isFiniteNumber(supersedesVersion)
    ? { version: supersedesVersion, pct: keptPercent(keptRatio) }
    : null
}

export const revertTargetVersion = ({ status, canRevert }: KnowledgeItem) =>
  status === 'published' && canRevert ? canRevert.toVersion : null

export function revertConfirmText(t: Translate, item: KnowledgeItem): string | null {
  const to = revertTargetVersion(item)
  return to === null ? null : t('kn.revert.confirm', { to, next: item.version + 1, current: item.version })
}
