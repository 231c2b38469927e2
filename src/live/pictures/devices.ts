// Asking the platform for a camera or a screen, and reading its refusals.
import { desktopBridge } from '@/core/device/bridge'
import { lookUp, nonEmptyText, oneOf } from '@/core/rules/values'
import { readStored, writeStored } from '@/core/storage'
import { hasUserMedia, isRefusal } from '../audio/microphone'
import { errorName, tolerate } from '../failures'
import type { CameraState } from '../session/snapshot'

const CAMERA_DEVICE_KEY = 'kovra.live.cameraDevice'

export const readCameraDevice = () => readStored(CAMERA_DEVICE_KEY) || null
export const rememberCameraDevice = (id: string | null) => writeStored(CAMERA_DEVICE_KEY, id || null)

export type CameraWish = Partial<Pick<CameraState, 'deviceId' | 'facing'>>

function cameraConstraints({ deviceId, facing }: CameraWish, maxLongSide: number): MediaStreamConstraints {
  const width = Math.max(320, Math.round(maxLongSide))
  const which = deviceId ? { deviceId: { exact: deviceId } } : facing && { facingMode: { ideal: facing } }
  const size = { width: { ideal: width }, height: { ideal: Math.round((width * 9) / 16) } }
  return { audio: false, video: { ...size, frameRate: { ideal: 5, max: 15 }, ...which } }
}

export const openCamera = async (wish: CameraWish, maxLongSide: number) =>
  navigator.mediaDevices.getUserMedia(cameraConstraints(wish, maxLongSide))

export const requestDisplayMedia = async () =>
  navigator.mediaDevices.getDisplayMedia({ video: { frameRate: { ideal: 2, max: 5 } }, audio: false })

export async function listCameras(): Promise<CameraState['devices']> {
  const devices = (await tolerate(() => navigator.mediaDevices.enumerateDevices())) ?? []
  return devices.flatMap(({ kind, deviceId: id, label }) => (kind === 'videoinput' && id ? { id, label } : []))
}

export function trackCameraInfo(track: MediaStreamTrack) {
  const { deviceId, facingMode } = track.getSettings()
  return { deviceId: nonEmptyText(deviceId), facing: oneOf(['user', 'environment'] as const, facingMode, null) }
}

export function screenShareBridge() {
  const bridge = desktopBridge()?.screenShare
  return bridge?.sources && bridge.choose ? (bridge as Required<typeof bridge>) : null
}

export function cameraSupport() {
  if (!globalThis.isSecureContext) return 'insecure'
  return hasUserMedia() ? 'ok' : 'unsupported'
}

export function screenShareSupport() {
  if (screenShareBridge()) return 'ok'
  if (!globalThis.isSecureContext) return 'insecure'
  // Some phone browsers have the request, and refuse it every time.
  const isHandheld = /Android|iPhone|iPad|iPod|Mobile/i.test(navigator.userAgent)
  return typeof navigator.mediaDevices?.getDisplayMedia === 'function' && !isHandheld ? 'ok' : 'unsupported'
}

const CAMERA_ERRORS = {
  AbortError: 'busy',
  NotReadableError: 'busy',
  TrackStartError: 'busy',
  NotFoundError: 'no_camera',
  DevicesNotFoundError: 'no_camera',
  OverconstrainedError: 'no_camera',
  NotSupportedError: 'unsupported',
  TypeError: 'unsupported',
}

const SCREEN_ERRORS = {
  AbortError: 'denied',
  NotFoundError: 'unsupported',
  NotSupportedError: 'unsupported',
  InvalidStateError: 'unsupported',
  TypeError: 'unsupported',
}

const classifier = (codes: Record<string, string>) => (error: unknown) =>
  isRefusal(error) ? 'denied' : (lookUp(codes, errorName(error)) ?? 'failed')

export const classifyCameraError = classifier(CAMERA_ERRORS)
export const classifyScreenError = classifier(SCREEN_ERRORS)
