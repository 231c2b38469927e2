import type { Attachment } from '../api/chat/uploads'
import { isRecord, parseJsonRecord, stringOrNull } from '../rules/values'
import { parseStoredAttachments } from './attachments'

export interface ComposerDraft {
  text: string
  attachments: Attachment[]
  /** The message that it answers. Without it, the rest of a reply would be sent as an ordinary message. */
  replyingTo?: string
}

/** By draft key, from the least to the most recently changed. */
export type ComposerDrafts = Record<string, ComposerDraft>

export const EMPTY_DRAFT: ComposerDraft = { text: '', attachments: [] }
const MAX_COMPOSER_DRAFTS = 50
export const MAX_COMPOSER_DRAFTS_CHARS = 256 * 1024

export const draftKey = (conversationId: string, threadRootId?: string | null) =>
  threadRootId ? `${conversationId}::thread::${threadRootId}` : conversationId

export const isEmptyDraft = (draft: ComposerDraft) => !draft.text && !draft.attachments.length && !draft.replyingTo

export const sameDraft = (a: ComposerDraft, b: ComposerDraft) =>
  a.text === b.text &&
  a.replyingTo === b.replyingTo &&
  a.attachments.length === b.attachments.length &&
  a.attachments.every((attachment, index) => attachment === b.attachments[index])

const newestOf = (entries: [string, ComposerDraft][]): ComposerDrafts =>
  Object.fromEntries(entries.filter(([, draft]) => !isEmptyDraft(draft)).slice(-MAX_COMPOSER_DRAFTS))

export const withDraft = (drafts: ComposerDrafts, key: string, draft: ComposerDraft) =>
  newestOf([...Object.entries(drafts).filter(([other]) => other !== key), [key, draft]])

function readDraft(value: unknown): ComposerDraft {
  if (!isRecord(value)) return EMPTY_DRAFT
  return {
    text: typeof value.text === 'string' ? value.text : '',
    // Older clients kept a single `attachment`.
    attachments: parseStoredAttachments(value.attachments ?? value.attachment),
    replyingTo: stringOrNull(value.replyingTo) ?? undefined,
  }
}

export function parseStoredDrafts(text: string | null): ComposerDrafts {
  const stored = parseJsonRecord(text) ?? {}
  return newestOf(Object.entries(stored).map(([key, value]) => [key, key ? readDraft(value) : EMPTY_DRAFT]))
}

/** The newest drafts that fit, or `null` when none does. One that could never fit doesn't cost the others their place. */
export function serializeDrafts(drafts: ComposerDrafts): string | null {
  const fits = (text: string) => text.length <= MAX_COMPOSER_DRAFTS_CHARS
  const entries = Object.entries(drafts).filter(([key, draft]) => fits(JSON.stringify({ [key]: draft })))
  for (; entries.length; entries.shift()) {
    const text = JSON.stringify(Object.fromEntries(entries))
    if (fits(text)) return text
  }
  return null
}

export const resolveUpdate = <Value>(update: Value | ((previous: Value) => Value), previous: Value): Value =>
  update instanceof Function ? update(previous) : update
