// All that the screens know of a running call, and what the server's plain news change in it.
import type { AgentState, LiveCaption, PictureState, ToolActivity } from '@/core/api/live/call-wire'
import type { CallRecord } from '@/core/api/live/live-calls'
import { withEntry } from '@/core/collections'
import type { ScreenSources } from '@/core/device/bridge'
import { type CallHandoffAnswer, mergeCallHandoff, type TrackedCallHandoff } from '@/core/rules/live/call-handoffs'
import { ENDING_MAX_LEAD_MS } from '@/core/rules/live/call-wire'
import { clamp, isOneOf } from '@/core/rules/values'
import type { InterviewNotesView } from '../notes-editor'
import { upsertRecent } from '../tool-activity'
import type { LiveMessage } from './wire'

const CAPTION_LIMIT = 8
const HANDOFF_ERROR_CODES = ['handoff_unknown', 'handoff_stale'] as const

export type CallPhase = 'idle' | 'starting' | 'connecting' | 'live' | 'reconnecting' | 'ended' | 'failed'

interface Picture {
  /** Unknown from a request to start until its answer. */
  server: PictureState | null
  notice: { code: string; at: number } | null
  preview: MediaStream | null
}

export interface ScreenState extends Picture {
  local: 'off' | 'choosing' | 'starting' | 'on'
  picker: ScreenSources | null
}

export interface CameraState extends Picture {
  local: 'off' | 'starting' | 'on'
  devices: { id: string; label: string }[]
  deviceId: string | null
  facing: 'user' | 'environment' | null
}

export interface LiveCallSnapshot {
  phase: CallPhase
  call: CallRecord | null
  /** The socket is up, but the server is restoring its own link to the voice. */
  engineReconnecting: boolean
  agent: { state: AgentState; note: string | null; since: number }
  captions: LiveCaption[]
  userSpeaking: boolean
  durationMs: number
  muted: boolean
  /** The person has hung up, and the server has yet to answer. */
  hangingUp: boolean
  error: { code: string } | null
  notice: { code: string; message: string; at: number } | null
  idleCheck: { message: string; at: number } | null
  typed: { pending: number; lastAckAt: number | null }
  unknownFrames: number
  scene: InterviewNotesView | null
  activities: ToolActivity[]
  handoffs: TrackedCallHandoff[]
  handoffSent: Record<string, CallHandoffAnswer>
  handoffNotice: { code: (typeof HANDOFF_ERROR_CODES)[number]; at: number } | null
  missedHandoff: { id: string; text: string; at: number } | null
  ending: { by: 'agent'; until: number } | null
  screen: ScreenState
  camera: CameraState
  endedElsewhere: boolean
}

const PICTURE_OFF = { local: 'off', server: null, notice: null, preview: null } as const
const SCREEN_STATE_DEFAULT: ScreenState = { ...PICTURE_OFF, picker: null }
const CAMERA_STATE_DEFAULT: CameraState = { ...PICTURE_OFF, devices: [], deviceId: null, facing: null }

export const blankSnapshot = (now: number): LiveCallSnapshot => ({
  phase: 'idle',
  call: null,
  engineReconnecting: false,
  agent: { state: 'listening', note: null, since: now },
  captions: [],
  userSpeaking: false,
  durationMs: 0,
  muted: false,
  hangingUp: false,
  error: null,
  notice: null,
  idleCheck: null,
  typed: { pending: 0, lastAckAt: null },
  unknownFrames: 0,
  scene: null,
  activities: [],
  handoffs: [],
  handoffSent: {},
  handoffNotice: null,
  missedHandoff: null,
  ending: null,
  screen: SCREEN_STATE_DEFAULT,
  camera: CAMERA_STATE_DEFAULT,
  endedElsewhere: false,
})

export const isUnsent = ({ typed }: LiveCaption) => typed === 'sending' || typed === 'lost'

export function mergeCaption(captions: LiveCaption[], line: LiveCaption): LiveCaption[] {
  const known = captions.find(({ ref }) => ref === line.ref)
  if (line.final && !line.text) return captions.filter((each) => each !== known)
  if (!known)
    return [...captions, line].filter((each, index) => isUnsent(each) || index > captions.length - CAPTION_LIMIT)
  return captions.map((each) => (each === known ? { ...line, revised: line.revised || known.revised } : each))
}

/** Capped, because the server's clock and this device's may be far apart. */
const endingUntil = (endsAt: string, now: number) => now + clamp(Date.parse(endsAt) - now || 0, 0, ENDING_MAX_LEAD_MS)

type Patch = Partial<LiveCallSnapshot>

function errorPatch(code: string, message: string, at: number): Patch {
  if (isOneOf(HANDOFF_ERROR_CODES, code)) return { handoffSent: {}, handoffNotice: { code, at } }
  if (code === 'idle_check') return { idleCheck: { message, at } }
  return code === 'idle_check_cleared' ? { idleCheck: null } : { notice: { code, message, at } }
}

export function patchFor(snapshot: LiveCallSnapshot, message: LiveMessage, now: number): Patch | null {
  const { agent, captions, typed } = snapshot
  switch (message.type) {
    case 'hello':
      return {
        phase: message.resumed && message.call.state === 'active' ? 'live' : 'connecting',
        call: message.call,
        engineReconnecting: false,
        typed: { ...typed, pending: 0 },
        captions: captions.map((each) => (each.typed === 'sending' ? { ...each, typed: 'lost' } : each)),
      }
    case 'ready':
      return { phase: 'live', engineReconnecting: false }
    case 'reconnecting':
      return { engineReconnecting: true }
    case 'agent': {
      const { state, note } = message
      if (state === agent.state && note === agent.note) return null
      return { agent: { state, note, since: state === agent.state ? agent.since : now } }
    }
    case 'transcript': {
      const { type, ...line } = message
      return { captions: mergeCaption(captions, line) }
    }
    case 'typed': {
      const oldest = captions.find((each) => each.typed === 'sending')
      return {
        typed: { pending: Math.max(0, typed.pending - 1), lastAckAt: now },
        captions: captions.map((each) => (each === oldest ? { ...each, typed: 'sent' } : each)),
      }
    }
    case 'error':
      return errorPatch(message.code, message.message, now)
    case 'activity': {
      const { type, ...activity } = message
      return { activities: upsertRecent(snapshot.activities, activity) }
    }
    case 'handoff': {
      const { type, ...handoff } = message
      return {
        handoffs: mergeCallHandoff(snapshot.handoffs, handoff, now),
        handoffSent: withEntry(snapshot.handoffSent, handoff.id, undefined),
        missedHandoff: handoff.state === 'proposed' ? null : snapshot.missedHandoff,
      }
    }
    case 'handoff_missed':
      return { missedHandoff: { id: message.id, text: message.text, at: now } }
    case 'ending':
      return { ending: message.state === 'counting' ? { by: 'agent', until: endingUntil(message.endsAt, now) } : null }
    case 'screen':
    case 'camera':
      return { [message.type]: { ...snapshot[message.type], server: message.state } }
    default:
      return null
  }
}
