import type { LiveVoice } from '../live/live-voices'

/** A voice that exists in a speech engine, as operators keep it. */
export interface RegisteredVoice extends Required<LiveVoice> {
  engineId: string
  engineVoiceId: string
  enabled: boolean
  sortOrder: number
}

export type VoiceFields = Omit<RegisteredVoice, 'id' | 'hasSample'>

export interface LiveVoiceCatalog {
  voices: RegisteredVoice[]
  engines: string[]
  defaultEngineId: string
}

export interface VoiceImportResult {
  created: number
  updated: number
  /** `index` counts from 0. With any, nothing is imported. */
  errors: { index: number; error: string }[]
  overwrites?: { previousName: string; name: string; engineId: string; engineVoiceId: string }[]
}
