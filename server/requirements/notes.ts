// An interview's card. The employee adds to it by its outline; the person's edits replace whole lists.
import type { InterviewState, NoteKind } from '@/core/api/live/interviews'
import {
  type AnyNoteTexts,
  isNoteKindFull,
  MAX_NOTE_CHARS,
  MAX_NOTES_PER_KIND,
  NOTE_FIELDS,
  NOTE_KINDS,
  topicLengthError,
  validateNoteFields,
} from '@/core/rules/live/notes'
import { collapseSpaces, isOneOf } from '@/core/rules/values'
import type { App } from '../app'
import type { Body } from '../http/body'
import { conflict, invalid } from '../http/refusal'
import { newId } from '../ids'
import type { CallTurnRecord } from '../live/records'
import type { InterviewRecord } from './records'
import { fieldsOfSaid, outlineOf, type Said } from './scripts'

export function blankNotes(app: App, of: { companyId: string }, packId: string, topic: string | null): InterviewState {
  const { label, steps, probes } = outlineOf(app, of, packId)
  return {
    flow: [],
    rules: [],
    exceptions: [],
    open: [],
    covered: [],
    version: 1,
    pack: { id: packId, label, version: 1 },
    topic,
    topicSource: topic ? 'given' : null,
    todo: steps.map(([name]) => name),
    probes: probes.map((text) => ({ id: newId('probe-'), text, status: 'todo' })),
    host: 'idle',
  }
}

/** Line numbers mean nothing in the call that carries an interview on. */
export const carriedOn = (notes: InterviewState): InterviewState => ({
  ...notes,
  host: 'idle',
  rules: notes.rules.map((rule) => ({ ...rule, source: 'previous' })),
  exceptions: notes.exceptions.map((exception) => ({ ...exception, source: 'previous' })),
})

/** The steps of the outline that were not asked yet. */
export const stepsLeft = (app: App, interview: InterviewRecord) =>
  outlineOf(app, interview, interview.notes.pack.id).steps.filter(([name]) => interview.notes.todo.includes(name))

const keep = ({ db }: App, interview: InterviewRecord, notes: InterviewState) =>
  db.interviews.update(interview, { notes: { ...notes, version: notes.version + 1 } })

function withSaid(notes: InterviewState, said: Said, seq: number): InterviewState {
  const [kind, text = ''] = said
  if (!isOneOf(NOTE_KINDS, kind)) return { ...notes, flow: [...notes.flow, text] }
  const note = { id: newId('note-'), ...fieldsOfSaid(said), ...(kind !== 'open' && { source: [seq] }) }
  return isNoteKindFull(notes, kind) ? notes : { ...notes, [kind]: [...notes[kind], note] }
}

/** A spoken turn answers the outline's next question. A typed one is noted as a rule; "stall" stops the card for a turn. */
export function takeNotes(app: App, interview: InterviewRecord, { kind, seq, text }: CallTurnRecord): InterviewRecord {
  if (kind === 'typed' && text.toLowerCase() === 'stall')
    return app.db.interviews.update(interview, { notes: { ...interview.notes, host: 'failed' } })
  const notes: InterviewState = { ...interview.notes, host: 'idle' }
  if (kind === 'typed')
    return keep(app, interview, withSaid(notes, ['rules', [...text].slice(0, MAX_NOTE_CHARS).join('')], seq))
  const [step] = stepsLeft(app, interview)
  if (!step) return app.db.interviews.update(interview, { notes })
  const [name, , , ...said] = step
  return keep(app, interview, {
    ...said.reduce((state, each) => withSaid(state, each, seq), notes),
    ...(!notes.topicSource && { topic: outlineOf(app, interview, notes.pack.id).topic, topicSource: 'host' }),
    covered: [...notes.covered, name],
    todo: notes.todo.filter((each) => each !== name),
  })
}

const unfit = () => invalid('A note is empty or too long, or there are too many', 'invalid_notes')

function readList(notes: InterviewState, kind: NoteKind, entries: Body[]) {
  if (entries.length > MAX_NOTES_PER_KIND) throw unfit()
  const unclaimed = new Map<unknown, AnyNoteTexts & { id: string }>(notes[kind].map((note) => [note.id, note]))
  return entries.map((entry) => {
    const texts = Object.fromEntries(NOTE_FIELDS[kind].map((field) => [field, entry.rawText(field, Infinity).trim()]))
    if (Object.keys(validateNoteFields({ kind, ...texts })).length > 0) throw unfit()
    const old = unclaimed.get(entry.fields.id)
    unclaimed.delete(old?.id)
    if (old && NOTE_FIELDS[kind].every((field) => old[field] === texts[field])) return old
    return { id: old?.id ?? newId('note-'), ...texts, ...(kind !== 'open' && { source: 'manual' }) }
  })
}

export function requireVersion({ notes }: InterviewRecord, request: Body): void {
  if (request.fields.version !== notes.version) throw conflict('The notes have just changed', 'stale_version')
}

/** Refuses before it changes anything, so that a call's socket can go on in the same write. */
export function editNotes(app: App, interview: InterviewRecord, request: Body): InterviewRecord {
  requireVersion(interview, request)
  const [{ notes }, edit] = [interview, request.object('notes')]
  // A list that is left out must not pass for an empty one.
  if (!edit || !NOTE_KINDS.every((kind) => edit.has(kind))) throw unfit()
  const [topic, dropped] = [collapseSpaces(edit.rawText('topic', Infinity)), edit.texts('dropProbes')]
  if (topicLengthError(topic)) throw unfit()
  return keep(app, interview, {
    ...notes,
    ...Object.fromEntries(NOTE_KINDS.map((kind) => [kind, readList(notes, kind, edit.objects(kind))])),
    ...(edit.has('topic') && { topic: topic || null, topicSource: 'manual' }),
    probes: notes.probes.filter(({ id }) => !dropped.includes(id)),
  })
}
