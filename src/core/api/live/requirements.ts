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
