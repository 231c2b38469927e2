// Reads requirement records from any JSON: a wrong type becomes a default, and an invalid entry is dropped.
import type {
  ChangeResolution,
  ItemAlternative,
  Requirement,
  RequirementChange,
  RequirementContent,
  RequirementCounts,
  RequirementDelivery,
  RequirementFields,
  RequirementItem,
  RequirementRef,
  RequirementVersion,
  SourceRef,
} from '../../api/live/requirements'
import {
  countOrZero,
  fieldsOf,
  isFiniteNumber,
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
} from '../values'
import { REQUIREMENT_BLOCKS, REQUIREMENT_FIELD_KEYS } from './requirements'

function normalizeSourceRef(value: unknown): SourceRef | null {
  const { kind, callId, materialId, atSec, ...fields } = fieldsOf(value)
  const [quote, at] = [stringOrEmpty(fields.quote), stringOrEmpty(fields.at)]
  if (kind === 'call' && isString(callId)) {
    return { kind, callId, seq: numberOrNull(fields.seq), speakerId: stringOrEmpty(fields.speakerId), quote, at }
  }
  if (kind === 'material' && isString(materialId)) {
    const speaker = nonEmptyText(fields.speaker) ?? undefined
    return { kind, materialId, quote, atSec: isFiniteNumber(atSec) && atSec >= 0 ? atSec : undefined, speaker }
  }
  return kind === 'manual' ? { kind, by: stringOrEmpty(fields.by), at } : null
}

const normalizeSourceRefs = (value: unknown) => readList(value, normalizeSourceRef)

function readTextFields(value: unknown): RequirementFields {
  const fields = fieldsOf(value)
  return Object.fromEntries(
    REQUIREMENT_FIELD_KEYS.filter((key) => isString(fields[key])).map((key) => [key, fields[key]]),
  )
}

function readAlternative(value: unknown): ItemAlternative | null {
  const { fields, by, at, sources } = fieldsOf(value)
  if (!isString(by) || !isRecord(fields)) return null
  return { fields: readTextFields(fields), by, at: stringOrEmpty(at), sources: normalizeSourceRefs(sources) }
}

function normalizeRequirementItem(value: unknown): RequirementItem | null {
  const fields = fieldsOf(value)
  const id = nonEmptyText(fields.id)
  if (!id) return null
  const alternatives = readList(fields.alternatives, readAlternative)
  return {
    id,
    sources: normalizeSourceRefs(fields.sources),
    confirmed: fields.confirmed !== false,
    ...readTextFields(fields),
    ...(alternatives.length > 0 && { alternatives }),
  }
}

export function normalizeRequirementContent(value: unknown): RequirementContent {
  const blocks = Object.entries(fieldsOf(value))
    .filter(([, items]) => Array.isArray(items))
    .map(([block, items]) => [block, readList(items, normalizeRequirementItem)])
  return Object.fromEntries([...REQUIREMENT_BLOCKS.map((block) => [block, []]), ...blocks])
}

function normalizeRequirementCounts(value: unknown): RequirementCounts {
  const names = [...REQUIREMENT_BLOCKS, 'unconfirmed', 'disputed', 'total']
  return Object.fromEntries(names.map((name) => [name, countOrZero(fieldsOf(value)[name])])) as RequirementCounts
}

export function normalizeRequirement(value: unknown): Requirement | null {
  const fields = fieldsOf(value)
  const id = nonEmptyText(fields.id)
  if (!id) return null
  const pack = fieldsOf(fields.pack)
  return {
    id,
    title: stringOrEmpty(fields.title),
    status: fields.status === 'confirmed' ? 'confirmed' : 'draft',
    currentVersion: countOrZero(fields.currentVersion),
    confirmedVersion: numberOrNull(fields.confirmedVersion),
    pack: { id: stringOrEmpty(pack.id), label: stringOrEmpty(pack.label) || stringOrEmpty(pack.id) },
    ownerId: stringOrNull(fields.ownerId),
    counts: normalizeRequirementCounts(fields.counts),
    updatedAt: stringOrNull(fields.updatedAt),
    lastInterviewAt: stringOrNull(fields.lastInterviewAt),
    archived: fields.archived === true,
  }
}

export const normalizeRequirementList = (answer: unknown) =>
  readList(fieldsOf(answer).requirements, normalizeRequirement)

function normalizeRequirementRef(value: unknown): RequirementRef | null {
  const { id, title, version } = fieldsOf(value)
  return isString(id) && isFiniteNumber(version) ? { id, title: stringOrEmpty(title), version } : null
}

function readResolution(value: unknown): ChangeResolution | null {
  const { id, how, rejected } = fieldsOf(value)
  if (!isString(id)) return null
  return {
    id,
    how: oneOf(['alternative', 'new', 'both'] as const, how, 'main'),
    rejected: listOf(rejected)
      .filter(isRecord)
      .map(({ line, by, sources }) => ({
        line: stringOrEmpty(line),
        by: stringOrNull(by),
        sources: normalizeSourceRefs(sources),
      })),
  }
}

function normalizeRequirementChange(value: unknown): RequirementChange | null {
  const { summary, split, merge, ...lists } = fieldsOf(value)
  if (!isString(summary)) return null
  const ref = normalizeRequirementRef
  return {
    summary,
    added: stringArray(lists.added),
    changed: stringArray(lists.changed),
    removed: stringArray(lists.removed),
    confirmed: stringArray(lists.confirmed),
    disputed: stringArray(lists.disputed),
    resolved: stringArray(lists.resolved),
    resolutions: readList(lists.resolutions, readResolution),
    split: isRecord(split) ? { from: ref(split.from), to: ref(split.to) } : null,
    merge: isRecord(merge) ? { from: ref(merge.from), into: ref(merge.into) } : null,
  }
}

export function normalizeRequirementVersion(value: unknown): RequirementVersion | null {
  const { version, ...fields } = fieldsOf(value)
  if (!isFiniteNumber(version)) return null
  return {
    version,
    change: normalizeRequirementChange(fields.change),
    originKind: oneOf(['interview', 'material'] as const, fields.originKind, 'manual'),
    originRef: stringOrNull(fields.originRef),
    createdBy: stringOrEmpty(fields.createdBy),
    createdAt: stringOrNull(fields.createdAt),
  }
}

function readDelivery(value: unknown): RequirementDelivery | null {
  const { version, ...fields } = fieldsOf(value)
  if (!isFiniteNumber(version)) return null
  return {
    version,
    deliveredBy: stringOrEmpty(fields.deliveredBy),
    deliveredByName: stringOrNull(fields.deliveredByName),
    deliveredAt: stringOrNull(fields.deliveredAt),
  }
}

export const normalizeDeliveries = (value: unknown) => readList(value, readDelivery)
