// Reads a call's notes and draft from any JSON: a wrong type becomes a default, and an invalid entry is dropped.
import type {
  CallScene,
  InterviewPack,
  InterviewState,
  NoteSource,
  RequirementDraft,
  SceneRequirements,
} from '@/core/api/live/interviews'
import { INTERVIEW_SCENE } from '@/core/rules/live/live-call'
import {
  fieldsOf,
  idRefOrNull,
  isFiniteNumber,
  isOneOf,
  isRecord,
  isString,
  listOf,
  nonEmptyText,
  numberOrNull,
  oneOf,
  readList,
  stringArray,
  stringOrEmpty,
  stringOrNull,
  trimmedOrNull,
} from '@/core/rules/values'

const trimmed = (value: unknown) => stringOrEmpty(value).trim()

export function normalizeInterviewPack(value: unknown): InterviewPack | null {
  const { id, label, version } = fieldsOf(value)
  return isString(id) ? { id, label: nonEmptyText(label) ?? id, version: numberOrNull(version) ?? 0 } : null
}

const normalizeNoteSource = (value: unknown): NoteSource =>
  value === 'manual' || value === 'previous' ? value : listOf(value).filter(isFiniteNumber)

function readNotes<Note>(value: unknown, read: (fields: Record<string, unknown>) => Note | false) {
  return readList(value, (entry) => {
    const id = nonEmptyText(fieldsOf(entry).id)
    const note = read(fieldsOf(entry))
    return id && note ? { id, ...note } : null
  })
}

export function normalizeInterviewState(value: unknown): InterviewState | null {
  const { version, topicSource, ...fields } = fieldsOf(value)
  const pack = normalizeInterviewPack(fields.pack)
  if (!isFiniteNumber(version) || !pack) return null
  const topic = trimmedOrNull(fields.topic)
  return {
    version,
    pack,
    topic,
    // A topic that was cleared by hand stays "manual", or the host would fill it in again.
    topicSource: topic || topicSource === 'manual' ? oneOf(['host', 'manual'] as const, topicSource, 'given') : null,
    flow: stringArray(fields.flow),
    rules: readNotes(
      fields.rules,
      ({ text, source }) => isString(text) && { text, source: normalizeNoteSource(source) },
    ),
    exceptions: readNotes(
      fields.exceptions,
      ({ when, then, source }) =>
        isString(when) && isString(then) && { when, then, source: normalizeNoteSource(source) },
    ),
    open: readNotes(
      fields.open,
      ({ question, owner }) => isString(question) && { question, owner: stringOrEmpty(owner) },
    ),
    covered: stringArray(fields.covered),
    todo: stringArray(fields.todo),
    probes: readNotes(
      fields.probes,
      ({ text, status }) =>
        isString(text) && text.trim() !== '' && isOneOf(['todo', 'asked', 'none'] as const, status) && { text, status },
    ),
    host: oneOf(['thinking', 'failed'] as const, fields.host, 'idle'),
  }
}

const textsOf = <Key extends string>(entry: unknown, ...keys: Key[]) =>
  Object.fromEntries(keys.map((key) => [key, trimmed(fieldsOf(entry)[key])])) as Record<Key, string>

const sourcedTextsOf = <Key extends string>(entry: unknown, ...keys: Key[]) => ({
  ...textsOf(entry, ...keys),
  source: normalizeNoteSource(fieldsOf(entry).source),
})

function normalizeRequirementDraft(value: unknown): RequirementDraft | null {
  if (!isRecord(value)) return null
  return {
    ...textsOf(value, 'title', 'summary'),
    cardVersion: numberOrNull(value.cardVersion) ?? 0,
    generatedAt: stringOrNull(value.generatedAt),
    flow: readList(value.flow, trimmedOrNull),
    rules: listOf(value.rules)
      .map((entry) => sourcedTextsOf(entry, 'text'))
      .filter(({ text }) => text),
    exceptions: listOf(value.exceptions)
      .map((entry) => sourcedTextsOf(entry, 'when', 'then'))
      .filter(({ when, then }) => when || then),
    open: listOf(value.open)
      .map((entry) => textsOf(entry, 'question', 'owner'))
      .filter(({ question }) => question),
    acceptance: listOf(value.acceptance)
      .map((entry) => textsOf(entry, 'given', 'when', 'then'))
      .filter(({ given, when, then }) => given || when || then),
  }
}

export function normalizeSceneRequirements(value: unknown): SceneRequirements {
  const fields = fieldsOf(value)
  const status = oneOf(['pending', 'ready', 'failed'] as const, fields.status, 'none')
  const { id, title } = fieldsOf(fields.document)
  return {
    status,
    version: numberOrNull(fields.version),
    document: isString(id) ? { id, title: stringOrEmpty(title) } : null,
    draft: status === 'ready' ? normalizeRequirementDraft(fields.draft) : null,
    error: status === 'failed' ? oneOf(['timeout', 'format'] as const, fields.error, 'failed') : null,
  }
}

export function normalizeCallScene(value: unknown): CallScene {
  const scene = stringOrNull(fieldsOf(value).scene)
  const fields = scene === null ? {} : fieldsOf(value)
  return {
    scene,
    state: scene === INTERVIEW_SCENE ? normalizeInterviewState(fields.state) : null,
    requirements: isRecord(fields.requirements) ? normalizeSceneRequirements(fields.requirements) : null,
    workItem: idRefOrNull(fields.workItem),
    resumedFrom: nonEmptyText(fields.resumedFrom),
    continuedBy: nonEmptyText(fields.continuedBy),
  }
}
