// What both ends of a call's socket must agree on.
import { codePointCount } from '../values'

export const LIVE_SOCKET_PATH = '/api/kovra/live/connect'

/** The first byte of a binary frame from the client. */
export const AUDIO_FRAME_TAG = 0
export const CAMERA_FRAME_TAG = 1
export const SCREEN_FRAME_TAG = 2

export const CLOSE_REPLACED = 4001
export const CLOSE_ENDED = 4003
export const CLOSE_FORBIDDEN = 4004
export const CLOSE_PROTOCOL = 4008

const TYPED_TEXT_MAX = 2000
export const ENDING_MAX_LEAD_MS = 4000
const SPEAKING_RMS_THRESHOLD = 410

export function validateTypedText(text: string): string | null {
  const trimmed = text.trim()
  return trimmed && codePointCount(trimmed) <= TYPED_TEXT_MAX ? trimmed : null
}

export function rootMeanSquare(samples: Int16Array | Float32Array): number {
  let sum = 0
  for (const sample of samples) sum += sample * sample
  return samples.length ? Math.sqrt(sum / samples.length) : 0
}

export const isVoiced = (frame: Int16Array) => rootMeanSquare(frame) >= SPEAKING_RMS_THRESHOLD
