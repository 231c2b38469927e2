// A requirement describes one line of a customer's business. Interviews, materials and edits each make a version.
import type { Iso, Titled } from '../common'

export type RequirementBlock = 'flow' | 'rules' | 'exceptions' | 'open' | 'acceptance'
export type RequirementField = 'text' | 'when' | 'then' | 'question' | 'owner' | 'given'
export type RequirementFields = Partial<Record<RequirementField, string>>
export type RequirementCounts = Record<RequirementBlock | 'unconfirmed' | 'disputed' | 'total', number>

export interface Requirement extends Titled {
  status: 'draft' | 'confirmed'
  /** 0 until there is a version. */
  currentVersion: number
  confirmedVersion: number | null
  pack: { id: string; label: string }
  ownerId: string | null
  counts: RequirementCounts
  updatedAt: Iso | null
  lastInterviewAt: Iso | null
  archived: boolean
}

/** Where a statement came from. */
export type SourceRef =
  | { kind: 'call'; callId: string; seq: number | null; speakerId: string; quote: string; at: Iso }
  | { kind: 'material'; materialId: string; quote: string; atSec?: number; speaker?: string }
  | { kind: 'manual'; by: string; at: Iso }

/** What someone else said about the same item. */
export interface ItemAlternative {
  fields: RequirementFields
  by: string
  at: Iso
  sources: SourceRef[]
}

export interface RequirementItem extends RequirementFields {
  /** The same in every version. */
  id: string
  sources: SourceRef[]
  confirmed: boolean
  alternatives?: ItemAlternative[]
}

/** The five standard blocks, and whichever others the server sends. */
export type RequirementContent = Record<RequirementBlock, RequirementItem[]> & Record<string, RequirementItem[]>

export interface RequirementRef extends Titled {
  version: number
}

export interface ChangeResolution {
  id: string
  how: 'main' | 'alternative' | 'new' | 'both'
  rejected: { line: string; by: string | null; sources: SourceRef[] }[]
}

/** The lists hold item ids. */
export interface RequirementChange
  extends Record<'added' | 'changed' | 'removed' | 'confirmed' | 'disputed' | 'resolved', string[]> {
  summary: string
  resolutions: ChangeResolution[]
  split: Record<'from' | 'to', RequirementRef | null> | null
  merge: Record<'from' | 'into', RequirementRef | null> | null
}

export interface RequirementVersion {
  version: number
  change: RequirementChange | null
  originKind: 'interview' | 'material' | 'manual'
  originRef: string | null
  createdBy: string
  createdAt: Iso | null
}

export interface RequirementDelivery {
  version: number
  deliveredBy: string
  deliveredByName: string | null
  deliveredAt: Iso | null
}

export type RequirementPermissions = Record<'canManage' | 'canEdit' | 'canDeliver', boolean>

export type SpeakerSide = 'customer' | 'kovra' | 'other'

/** By the label that the transcription gave each voice. */
export type SpeakerMap = Record<string, { name: string; side: SpeakerSide }>

export type MaterialStatus = 'pending' | 'extracted' | 'unsupported' | 'failed' | 'transcribing' | 'awaiting_speakers'

export interface MaterialExtraction
  extends Record<'chars' | 'added' | 'duplicates' | 'conflicts' | 'updated' | 'removed' | 'held', number | null> {
  truncated: boolean
  /** Whether it was extracted again with corrected speakers; none for a file. */
  remapped: boolean | null
}

export interface MaterialAudio {
  durationSec: number | null
  speakerCount: number | null
  /** There is a transcript, and this person may read it. */
  canTranscript: boolean
  speakers: { label: string; name: string; side: SpeakerSide }[] | null
}

/** A file or a recording that items are taken from. */
export interface RequirementMaterial extends Titled {
  providedBy: 'customer' | 'platform'
  addedBy: string
  status: MaterialStatus
  error: string | null
  extractedVersion: number | null
  createdAt: Iso | null
  extraction: MaterialExtraction
  audio?: MaterialAudio
}

export interface RequirementDocument {
  requirement: Requirement
  content: RequirementContent
  versions: RequirementVersion[]
  participants: { id: string; name: string | null; role: 'owner' | 'participant' }[]
  materials: RequirementMaterial[]
  calls: { id: string; startedBy: string; startedAt: Iso | null }[]
  permissions: RequirementPermissions
  /** Newest first. */
  deliveries: RequirementDelivery[]
  /** Of materials that sources name and that belong to another requirement. */
  materialTitles: Record<string, string>
}

export interface TranscriptSegment {
  speaker: string
  start: number
  end: number
  text: string
}

export interface TranscriptSpeaker {
  label: string
  seconds: number
  segments: number
  name: string | null
  side: SpeakerSide | null
  lines: { start: number; text: string }[]
}

export interface MaterialTranscript {
  material: RequirementMaterial
  durationSec: number | null
  keyterms: string[]
  speakers: TranscriptSpeaker[]
  segments: TranscriptSegment[]
}

/** An attachment of a chat, which may become a material. */
export interface RequirementFile {
  messageId: string
  attachmentIndex: number
  name: string
  mime: string
  size: number | null
  at: Iso | null
  readable: boolean
  audio: boolean
}

export type RequirementPatch =
  { upsert: (RequirementFields & { block: string; id?: string })[] } | { remove: string[] } | { confirm: string[] }

export type Resolution =
  { how: 'main' | 'both' } | { how: 'alternative'; index: number } | { how: 'new'; item: RequirementFields }

export interface RequirementEditAnswer {
  requirement: Requirement
  version: number
  /** False when nothing changed. */
  written: boolean
  change?: { summary: string }
}

/** What a delivery shows the platform: no quotes, no names, no undecided wordings. */
export interface DeliveredContent {
  blocks: Record<string, { id: string; line: string; sourceKinds: RequirementVersion['originKind'][] }[]>
  /** Unconfirmed items, which stay in the company. */
  withheld: number
}
