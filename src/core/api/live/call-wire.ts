// The text frames of a call's own socket, in both directions.
import type { Iso } from '../common'
import type { InterviewState, NotesPayload } from './interviews'
import type { CallHandoff, CallRecord } from './live-calls'

export type AgentState = 'listening' | 'thinking' | 'speaking'
export type PictureSource = 'camera' | 'screen'
export type PictureState = 'off' | 'on' | 'denied' | 'unsupported'

export interface ToolActivity {
  id: string
  kind: 'knowledge' | 'rule' | 'messages' | 'files' | 'document' | 'memory' | 'connector' | 'other'
  label: string
  state: 'running' | 'done' | 'empty' | 'failed'
}

export interface LiveCaption {
  ref: string
  speaker: 'user' | 'agent'
  text: string
  final: boolean
  revised: boolean
  /** Only of what the person typed: a text that went down with its line is lost until it is sent again. */
  typed?: 'sending' | 'sent' | 'lost'
}

/** Announces the binary frame that follows it directly. */
export interface AudioHeader {
  type: 'audio'
  utteranceRef: string
  chunkRef: string | null
  bytes: number | null
}

export type ServerMessage =
  | { type: 'hello'; call: CallRecord; resumed: boolean; connection: string | null }
  | { type: 'ready' | 'reconnecting' }
  | { type: 'agent'; state: AgentState; note: string | null }
  | ({ type: 'transcript' } & LiveCaption)
  | { type: 'utterance'; utteranceRef: string; event: 'start' }
  | { type: 'utterance'; utteranceRef: string; event: 'end'; status: 'completed' | 'interrupted' | 'stopped' }
  | AudioHeader
  | { type: 'typed'; seq: number }
  | { type: 'error'; code: string; message: string; editId?: string }
  | ({ type: 'activity' } & ToolActivity)
  | ({ type: 'handoff' } & CallHandoff)
  | { type: 'handoff_missed'; id: string; text: string }
  | { type: 'ending'; state: 'counting'; endsAt: Iso }
  | { type: 'ending'; state: 'cancelled'; reason: string }
  | { type: PictureSource; state: PictureState }
  | { type: 'scene'; scene: string; state: InterviewState | null; ack: string | null }
  | { type: 'ended'; call: CallRecord }
  | { type: 'pong'; t: number }

export interface ClientAudioState {
  visible: boolean
  audioContext: 'running' | 'suspended' | 'interrupted' | 'closed'
  micTrack: 'live' | 'muted' | 'ended'
}

/** For the server's diagnosis. In the phone app, `path` says which audio path runs and how it fares. */
export interface ClientState extends ClientAudioState {
  native?: string
  path?: { audio: 'web' | 'native'; [detail: string]: string | number | undefined }
}

export type ClientMessage =
  | { type: 'ping'; t: number }
  | { type: 'mic'; on: boolean }
  | { type: 'text'; text: string }
  | { type: PictureSource; action: 'start' | 'stop' }
  | { type: 'end' | 'still_here' }
  | { type: 'playback'; event: 'chunk'; chunkRef: string }
  | { type: 'playback'; event: 'done'; utteranceRef: string }
  | { type: 'playback'; event: 'stopped'; utteranceRef: string; playedMs: number }
  | ({ type: 'client_state'; at: number } & ClientState)
  | { type: 'handoff'; id: string; action: 'confirm' | 'cancel' }
  | { type: 'ending'; action: 'cancel' }
  | { type: 'scene'; action: 'edit'; version: number; notes: NotesPayload; editId: string }
