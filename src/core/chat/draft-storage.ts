import { personalStorage } from '../session/personal-storage'
import { getUserId, onContextChange } from '../session/session'
import { type ComposerDraft, type ComposerDrafts, parseStoredDrafts, serializeDrafts, withDraft } from './drafts'

export const COMPOSER_DRAFTS_STORAGE_KEY = 'mirvox.composerDrafts'
export const DRAFT_WRITE_DELAY_MS = 400

let waiting: { ownerId: string | null; changed: Map<string, ComposerDraft>; timer: number } | null = null

// Before the storage's own listener, so that a sign-out also removes what was still waiting.
onContextChange(flushDrafts)
const storage = personalStorage(COMPOSER_DRAFTS_STORAGE_KEY)

export const readDrafts = (): ComposerDrafts => parseStoredDrafts(storage.read(getUserId()))

/** Only the changed drafts are written over the stored ones: another window may be keeping its own there. */
function flushDrafts(): void {
  if (!waiting) return
  const { ownerId, changed, timer } = waiting
  waiting = null
  clearTimeout(timer)
  let drafts = parseStoredDrafts(storage.read(ownerId))
  for (const [key, draft] of changed) drafts = withDraft(drafts, key, draft)
  if (ownerId) storage.write(ownerId, serializeDrafts(drafts))
}

export function saveDraftSoon(key: string, draft: ComposerDraft): void {
  waiting ??= { ownerId: getUserId(), changed: new Map(), timer: window.setTimeout(flushDrafts, DRAFT_WRITE_DELAY_MS) }
  waiting.changed.delete(key)
  waiting.changed.set(key, draft)
}

export function eraseDrafts(): void {
  waiting?.changed.clear()
  storage.write(null, null)
}

globalThis.window?.addEventListener('pagehide', flushDrafts)
globalThis.document?.addEventListener('visibilitychange', () => {
  if (document.visibilityState === 'hidden') flushDrafts()
})
