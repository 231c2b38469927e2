import type {
  Requirement,
  RequirementChange,
  RequirementContent,
  RequirementDelivery,
  RequirementField,
  RequirementFields,
  RequirementItem,
  RequirementPermissions,
  RequirementVersion,
} from '../../api/live/requirements'
import { isOneOf, lookUp } from '../values'

export const REQUIREMENT_BLOCKS = ['flow', 'rules', 'exceptions', 'open', 'acceptance'] as const
export const REQUIREMENT_FIELD_KEYS = ['text', 'when', 'then', 'question', 'owner', 'given'] as const
/** From this many requirements on, a picker offers a search field. */
export const REQUIREMENT_SEARCH_MIN = 6
export const SPEAKER_SIDES = ['customer', 'kovra', 'other'] as const
export const MAX_REQUIREMENT_TITLE_CHARS = 80
export const MAX_SPEAKER_NAME_CHARS = 40

export const fieldLimit = (field: RequirementField) => (field === 'owner' ? 100 : 1000)

const BLOCK_FIELDS: Record<string, readonly RequirementField[]> = {
  exceptions: ['when', 'then'],
  open: ['question', 'owner'],
  acceptance: ['given', 'when', 'then'],
}

export const blockFieldKeys = (block: string): readonly RequirementField[] => lookUp(BLOCK_FIELDS, block) ?? ['text']

export function requirementItemText(block: string, fields: RequirementFields): string {
  const { text = '', question = '', given = '', when = '', then = '' } = fields
  if (block === 'exceptions') return `${when} → ${then}`
  if (block === 'acceptance') return `给定${given}，当${when}，则${then}`
  return block === 'open' ? question : text
}

/** The standard blocks always, any other only while it holds something. */
export const requirementBlockOrder = (content: RequirementContent): string[] => [
  ...REQUIREMENT_BLOCKS,
  ...Object.keys(content).filter((block) => !isOneOf(REQUIREMENT_BLOCKS, block) && content[block]?.length),
]

/** Every field of the block, trimmed. */
export const blockFields = (block: string, fields: RequirementFields): RequirementFields =>
  Object.fromEntries(blockFieldKeys(block).map((key) => [key, fields[key]?.trim() ?? '']))

/** Whom to ask is no statement. */
export const saysSomething = (fields: RequirementFields) =>
  REQUIREMENT_FIELD_KEYS.some((key) => key !== 'owner' && fields[key]?.trim())

/** Every item by its id, with its place. */
export const placedItems = (content: RequirementContent) =>
  new Map(
    Object.entries(content).flatMap(([block, items]) =>
      items.map((item, index) => [item.id, { block, item, index }] as const),
    ),
  )

/** Not the removed ones: they are no longer shown. */
export const changedItemIds = (change: RequirementChange | null | undefined) =>
  new Set(change && [change.added, change.changed, change.confirmed, change.disputed, change.resolved].flat())

export function requirementConfirmState({ status, confirmedVersion, currentVersion }: Requirement) {
  if (status === 'confirmed') return 'confirmed'
  return confirmedVersion && confirmedVersion < currentVersion ? 'changedSinceConfirmed' : 'draft'
}

interface RequirementStanding {
  requirement: Pick<Requirement, 'currentVersion' | 'confirmedVersion' | 'archived'>
  permissions: Partial<RequirementPermissions>
  /** Newest first. */
  deliveries: readonly RequirementDelivery[]
}

/** An older version may be confirmed too. */
export const canConfirmRequirementVersion = ({ requirement, permissions }: RequirementStanding, version: number) =>
  permissions.canManage === true &&
  version >= 1 &&
  version <= requirement.currentVersion &&
  version !== requirement.confirmedVersion

interface DeliveryState {
  delivered: RequirementDelivery | null
  pending: number | null
  button: { version: number } | { version: null; reason: 'not_confirmed' } | null
}

/** Only the confirmed version is ever delivered. */
export function requirementDeliveryState({ requirement, permissions, deliveries }: RequirementStanding): DeliveryState {
  const { confirmedVersion, archived } = requirement
  const delivered = deliveries[0] ?? null
  const pending = confirmedVersion && confirmedVersion !== delivered?.version ? confirmedVersion : null
  if (permissions.canDeliver !== true || archived) return { delivered, pending, button: null }
  if (!confirmedVersion) return { delivered, pending, button: { version: null, reason: 'not_confirmed' } }
  return { delivered, pending, button: pending === null ? null : { version: pending } }
}

/** By the label that the transcription gave each voice. */
type Speakers = Readonly<Record<string, { name?: string; side?: string }>>

export function sameSpeakers(a: Speakers, b: Speakers): boolean {
  const describe = ({ name = '', side = '' }: Speakers[string] = {}) => `${side}:${name.trim()}`
  return Object.keys({ ...a, ...b }).every((label) => describe(a[label]) === describe(b[label]))
}

/** The speakers of a recording may be corrected after it was read. */
export const canLabelSpeakers = ({
  status,
  audio,
}: {
  status: string
  audio?: { canTranscript: boolean; speakers: readonly unknown[] | null }
}) => (status === 'extracted' || status === 'failed') && Boolean(audio?.canTranscript && audio.speakers?.length)

export const titleOrFallback = ({ title }: { title: string }, fallback: string) => title.trim() || fallback

export const filterByTitle = <Item extends { title: string }>(items: readonly Item[], query: string) =>
  items.filter(({ title }) => title.toLowerCase().includes(query.trim().toLowerCase()))

export interface VersionDiffEntry {
  id: string
  block: string
  kind: (typeof DIFF_KINDS)[number]
  before: RequirementItem | null
  after: RequirementItem | null
}

/** An item that several versions touched is shown as the first of these. */
const DIFF_KINDS = ['changed', 'resolved', 'disputed', 'confirmed', 'added', 'removed'] as const

/** Goes by what the versions between recorded: the texts alone can't tell a confirmation from no change. */
export function diffRequirementVersions(
  versions: readonly RequirementVersion[],
  first: number,
  second: number,
  firstContent: RequirementContent,
  secondContent: RequirementContent,
): VersionDiffEntry[] {
  if (first > second) return diffRequirementVersions(versions, second, first, secondContent, firstContent)
  const changes = versions.flatMap(({ version, change }) => (version > first && version <= second && change) || [])
  const [earlier, later] = [placedItems(firstContent), placedItems(secondContent)]
  const touched = new Set(changes.flatMap((change) => DIFF_KINDS.flatMap((kind) => change[kind])))
  const noted = (id: string) => DIFF_KINDS.slice(0, 4).find((kind) => changes.some((each) => each[kind].includes(id)))
  const rankOf = (block: string) => (isOneOf(REQUIREMENT_BLOCKS, block) ? REQUIREMENT_BLOCKS.indexOf(block) : 99)

  return [...touched]
    .flatMap((id) => {
      const [before, after] = [earlier.get(id), later.get(id)]
      const place = after ?? before
      if (!place) return []
      const kind = !before ? 'added' : !after ? 'removed' : (noted(id) ?? 'changed')
      const entry = { id, block: place.block, kind, before: before?.item ?? null, after: after?.item ?? null }
      return { entry, position: place.index + (after ? 0 : 10_000) }
    })
    .sort((a, b) => rankOf(a.entry.block) - rankOf(b.entry.block) || a.position - b.position)
    .map(({ entry }) => entry)
}
