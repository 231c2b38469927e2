import type { NoteKind, NoteTexts } from '@/core/api/live/interviews'

export const NOTES_HIGHLIGHT_MS = 2400

export const NOTE_KIND_KEYS = {
  rules: 'live.notes.rules',
  exceptions: 'live.notes.exceptions',
  open: 'live.notes.open',
} as const

/** Why an interview can't be made a work item yet. */
export const WORK_ITEM_BLOCK_REASON_KEYS = {
  callNotEnded: 'live.work.why.callNotEnded',
  draftPending: 'live.work.why.draftPending',
  draftMissing: 'live.work.why.draftMissing',
  draftOutdated: 'live.work.why.draftOutdated',
  saving: 'live.work.why.saving',
} as const

export const LIVE_DRAFT_ERROR_KEYS = {
  timeout: 'live.draft.err.timeout',
  format: 'live.draft.err.format',
  failed: 'live.draft.err.failed',
} as const

export function emptyNoteItem<Kind extends NoteKind>(kind: Kind): NoteTexts[Kind] {
  const blank: NoteTexts = {
    rules: { text: '' },
    // biome-ignore lint/suspicious/noThenProperty: the server names the field so, and a text is never mistaken for a promise.
    exceptions: { when: '', then: '' },
    open: { question: '', owner: '' },
  }
  return blank[kind]
}

const NOTE_TEXTS: { [Kind in NoteKind]: (note: NoteTexts[Kind]) => string } = {
  rules: ({ text }) => text,
  exceptions: ({ when, then }) => `${when} ${then}`,
  open: ({ question }) => question,
}

export const noteItemText = <Kind extends NoteKind>(kind: Kind, note: NoteTexts[Kind]) => NOTE_TEXTS[kind](note)
