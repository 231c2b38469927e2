// All that one attempt at a call holds of the device, and the order in which it lets go.
import type { CallRecord, LiveConfig } from '@/core/api/live/live-calls'
import { closeGraph } from '../audio/graph'
import type { MicCapture } from '../audio/microphone'
import type { CallTones } from '../audio/tones'
import type { AudioWatchdog } from '../audio/watchdog'
import type { NativeAudioBridge } from '../native/bridge'
import type { NativeCallHelper } from '../native/call-helper'
import type { NativeSocketTransport } from '../native/socket'
import type { CallPictures } from '../pictures/call-pictures'
import type { LiveCallSession } from '../session/session'

export type FallbackReason = 'old_app' | 'permission_error' | 'start_failed'

export interface CallAttempt {
  config: LiveConfig
  /** The call to join instead of making one. */
  resume?: CallRecord
  client?: LiveCallSession
  unsubscribe?(): void
  capture?: MicCapture
  pictures?: CallPictures
  watch?: AudioWatchdog

  // The web path
  context?: AudioContext
  tones?: CallTones
  native?: NativeCallHelper
  /** Why the native path was given up. */
  fallback?: FallbackReason

  // The native path
  nativeAudio?: NativeAudioBridge
  transport?: NativeSocketTransport

  /** Microphone and pictures are off for good. Whatever a pending request still brings is ended at once. */
  inputsClosed?: boolean
  /** Its sound is off too, but its session may still be on screen. */
  quiet?: boolean
  closed?: boolean
}

export function closeInputs(attempt: CallAttempt): void {
  if (attempt.inputsClosed) return
  attempt.inputsClosed = true
  attempt.watch?.stop()
  // The phone app may send its microphone past the page, for as long as a hang-up goes unanswered.
  attempt.capture?.setMuted(true)
  attempt.capture?.stop()
  attempt.pictures?.close()
}

export function quietStopCall(attempt: CallAttempt): void {
  if (attempt.quiet) return
  attempt.quiet = true
  closeInputs(attempt)
  attempt.native?.ended()
  attempt.nativeAudio?.close()
  setTimeout(closeGraph, attempt.tones?.hungUp() ?? 0, attempt.context)
}

export function releaseCallResources(attempt: CallAttempt | null): void {
  if (!attempt || attempt.closed) return
  attempt.closed = true
  attempt.unsubscribe?.()
  closeInputs(attempt)
  // Before the last tone, which the session's reset of the playback would cut off.
  attempt.client?.dispose()
  quietStopCall(attempt)
  attempt.transport?.dispose()
}
