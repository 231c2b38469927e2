// Reads a requirement's whole document and its materials from any JSON, by the rules of `requirement-records.ts`.
import type {
  MaterialAudio,
  MaterialExtraction,
  MaterialTranscript,
  RequirementDocument,
  RequirementFile,
  RequirementMaterial,
} from '../../api/live/requirements'
import {
  countOrZero,
  fieldsOf,
  isFiniteNumber,
  isRecord,
  isString,
  listOf,
  numberOrNull,
  oneOf,
  readList,
  stringArray,
  stringOrEmpty,
  stringOrNull,
  type UnknownRecord,
} from '../values'
import {
  normalizeDeliveries,
  normalizeRequirement,
  normalizeRequirementContent,
  normalizeRequirementVersion,
} from './requirement-records'
import { SPEAKER_SIDES } from './requirements'

const LATER_STATUSES = ['extracted', 'unsupported', 'failed', 'transcribing', 'awaiting_speakers'] as const
const EXTRACTION_COUNTS = ['chars', 'added', 'duplicates', 'conflicts', 'updated', 'removed', 'held'] as const

/** The objects of a list that have a text under `key`. */
const entriesWith = <Key extends string>(key: Key, list: unknown) =>
  listOf(list)
    .map(fieldsOf)
    .filter((entry): entry is UnknownRecord & Record<Key, string> => isString(entry[key]))

const readExtraction = (fields: UnknownRecord) =>
  ({
    ...Object.fromEntries(EXTRACTION_COUNTS.map((name) => [name, numberOrNull(fields[name])])),
    truncated: fields.truncated === true,
    remapped: oneOf([true, false], fields.remapped, null),
  }) as MaterialExtraction

const readAudio = ({ durationSec, speakerCount, canTranscript, speakers }: UnknownRecord): MaterialAudio => ({
  durationSec: numberOrNull(durationSec),
  speakerCount: numberOrNull(speakerCount),
  canTranscript: canTranscript === true,
  speakers: Array.isArray(speakers)
    ? entriesWith('label', speakers).map(({ label, name, side }) => ({
        label,
        name: stringOrEmpty(name),
        side: oneOf(SPEAKER_SIDES, side, 'other'),
      }))
    : null,
})

export function normalizeMaterial(value: unknown): RequirementMaterial | null {
  const { id, audio, ...fields } = fieldsOf(value)
  if (!isString(id)) return null
  return {
    id,
    title: stringOrEmpty(fields.title) || '—',
    providedBy: fields.providedBy === 'platform' ? 'platform' : 'customer',
    addedBy: stringOrEmpty(fields.addedBy),
    status: oneOf(LATER_STATUSES, fields.status, 'pending'),
    error: stringOrNull(fields.error),
    extractedVersion: numberOrNull(fields.extractedVersion),
    createdAt: stringOrNull(fields.createdAt),
    extraction: readExtraction(fieldsOf(fields.extraction)),
    ...(isRecord(audio) && { audio: readAudio(audio) }),
  }
}

export function normalizeMaterialTranscript(value: unknown): MaterialTranscript | null {
  const fields = fieldsOf(value)
  const material = normalizeMaterial(fields.material)
  if (!material) return null
  return {
    material,
    durationSec: numberOrNull(fields.durationSec),
    keyterms: stringArray(fields.keyterms),
    speakers: entriesWith('label', fields.speakers).map((speaker) => ({
      label: speaker.label,
      seconds: countOrZero(speaker.seconds),
      segments: countOrZero(speaker.segments),
      name: stringOrNull(speaker.name),
      side: oneOf(SPEAKER_SIDES, speaker.side, null),
      lines: listOf(speaker.lines)
        .filter(isRecord)
        .map(({ start, text }) => ({ start: numberOrNull(start) ?? 0, text: stringOrEmpty(text) })),
    })),
    segments: entriesWith('text', fields.segments).flatMap(({ speaker, start, end, text }) =>
      isFiniteNumber(start) ? { speaker: stringOrEmpty(speaker), start, end: numberOrNull(end) ?? start, text } : [],
    ),
  }
}

export const normalizeRequirementFiles = (answer: unknown): RequirementFile[] =>
  entriesWith('messageId', fieldsOf(answer).files).flatMap(({ messageId, attachmentIndex, ...fields }) => {
    if (!isFiniteNumber(attachmentIndex)) return []
    return {
      messageId,
      attachmentIndex,
      name: stringOrEmpty(fields.name) || '—',
      mime: stringOrEmpty(fields.mime),
      size: numberOrNull(fields.size),
      at: stringOrNull(fields.at),
      readable: fields.readable === true,
      audio: fields.audio === true,
    }
  })

export function normalizeRequirementDocument(value: unknown): RequirementDocument | null {
  const fields = fieldsOf(value)
  const requirement = normalizeRequirement(fields.requirement)
  if (!requirement) return null
  const may = (right: string) => fieldsOf(fields.permissions)[right] === true
  const titles = Object.entries(fieldsOf(fields.materialTitles))
  return {
    requirement,
    content: normalizeRequirementContent(fields.content),
    versions: readList(fields.versions, normalizeRequirementVersion),
    participants: entriesWith('id', fields.participants).map(({ id, name, role }) => ({
      id,
      name: stringOrNull(name),
      role: role === 'owner' ? role : 'participant',
    })),
    materials: readList(fields.materials, normalizeMaterial),
    calls: entriesWith('id', fields.calls).map(({ id, startedBy, startedAt }) => ({
      id,
      startedBy: stringOrEmpty(startedBy),
      startedAt: stringOrNull(startedAt),
    })),
    permissions: { canManage: may('canManage'), canEdit: may('canEdit'), canDeliver: may('canDeliver') },
    deliveries: normalizeDeliveries(fields.deliveries),
    materialTitles: Object.fromEntries(titles.filter((entry): entry is [string, string] => isString(entry[1]))),
  }
}
