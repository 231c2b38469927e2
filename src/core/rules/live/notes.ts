// What an interview's notes may hold. Lengths count code points.
import type { InterviewState, NoteKind } from '../../api/live/interviews'
import { codePointCount, collapseSpaces } from '../values'

export const MAX_NOTES_PER_KIND = 40
export const MAX_NOTE_CHARS = 300
const MAX_OWNER_CHARS = 40
export const MAX_TOPIC_CHARS = 80
const NOTE_COUNTER_FROM = 260
export const DEFAULT_PACK_ID = 'general'

export const NOTE_KINDS = ['rules', 'exceptions', 'open'] as const
export const NOTE_FIELDS = { rules: ['text'], exceptions: ['when', 'then'], open: ['question', 'owner'] } as const

type NoteField = (typeof NOTE_FIELDS)[NoteKind][number]
export type AnyNoteTexts = Partial<Record<NoteField, string>>

export const noteFieldLimit = (field: NoteField) => (field === 'owner' ? MAX_OWNER_CHARS : MAX_NOTE_CHARS)

export const topicLengthError = (text: string) =>
  codePointCount(collapseSpaces(text)) > MAX_TOPIC_CHARS ? 'tooLong' : null

/** Empty for a valid note. */
export function validateNoteFields(note: { kind: NoteKind } & AnyNoteTexts) {
  const errors: Partial<Record<NoteField, 'empty' | 'tooLong'>> = {}
  for (const field of NOTE_FIELDS[note.kind]) {
    const length = codePointCount(note[field]?.trim() ?? '')
    if (length > noteFieldLimit(field)) errors[field] = 'tooLong'
    else if (length === 0 && field !== 'owner') errors[field] = 'empty'
  }
  return errors
}

/** Nothing while the limit is still far off. */
export function noteCharsLeft(text: string, limit: number): number | null {
  const from = limit === MAX_NOTE_CHARS ? NOTE_COUNTER_FROM : Math.floor(limit * 0.75)
  return codePointCount(text) >= from ? limit - codePointCount(text) : null
}

export const isOwnerKnown = (owner: string) => !['', '未知', 'unknown'].includes(owner.trim().toLowerCase())

export const isNoteKindFull = (state: InterviewState, kind: NoteKind) => state[kind].length >= MAX_NOTES_PER_KIND

export const notesProgress = ({ covered, todo }: InterviewState) => ({
  covered: covered.length,
  total: covered.length + todo.length,
  done: covered.length > 0 && todo.length === 0,
})

export const todoProbes = ({ probes }: InterviewState) => probes.filter(({ status }) => status === 'todo')
