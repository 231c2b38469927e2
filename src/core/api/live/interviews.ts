// During an interview call the server keeps a card of notes, and writes a requirement draft from it afterwards.
import type { Iso, Titled } from '../common'

export interface InterviewPack {
  id: string
  label: string
  version: number
}

/** Typed by a person, carried over from an earlier call, or taken from these lines of the transcript. */
export type NoteSource = 'manual' | 'previous' | number[]

/** What can be edited in a note of each kind. */
export interface NoteTexts {
  rules: { text: string }
  exceptions: { when: string; then: string }
  open: { question: string; owner: string }
}

export type NoteKind = keyof NoteTexts

export interface InterviewState {
  version: number
  pack: InterviewPack
  topic: string | null
  topicSource: 'host' | 'manual' | 'given' | null
  flow: string[]
  rules: (NoteTexts['rules'] & { id: string; source: NoteSource })[]
  exceptions: (NoteTexts['exceptions'] & { id: string; source: NoteSource })[]
  open: (NoteTexts['open'] & { id: string })[]
  /** The outline's topics that were asked about, and those that were not yet. */
  covered: string[]
  todo: string[]
  probes: { id: string; text: string; status: 'todo' | 'asked' | 'none' }[]
  host: 'idle' | 'thinking' | 'failed'
}

/** The complete lists: a note without an id is new, and one that is missing is deleted. */
export type NotesPayload = { [Kind in NoteKind]: (NoteTexts[Kind] & { id?: string })[] } & {
  topic?: string
  dropProbes?: string[]
}

export interface RequirementDraft {
  title: string
  summary: string
  cardVersion: number
  generatedAt: Iso | null
  flow: string[]
  rules: (NoteTexts['rules'] & { source: NoteSource })[]
  exceptions: (NoteTexts['exceptions'] & { source: NoteSource })[]
  open: NoteTexts['open'][]
  acceptance: Record<'given' | 'when' | 'then', string>[]
}

export interface SceneRequirements {
  status: 'none' | 'pending' | 'ready' | 'failed'
  /** Of the notes that the draft was written from. */
  version: number | null
  document: Titled | null
  draft: RequirementDraft | null
  error: 'timeout' | 'format' | 'failed' | null
}

export interface CallScene {
  scene: string | null
  state: InterviewState | null
  requirements: SceneRequirements | null
  workItem: { id: string } | null
  resumedFrom: string | null
  /** A call that a later one has carried on can no longer be changed. */
  continuedBy: string | null
}
