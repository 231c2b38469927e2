import { httpRaw } from '../../transport/http'
import type { Iso, NameOnly, Open } from '../common'
import { del, flag, formQuery, get, path, post, put } from '../request'
import { addressesOf, type RemoteMode, type RemoteSession, signallingOf } from './remote-sessions'

export type DesktopAccess = RemoteMode | 'admin'
export type DesktopControlAction = 'take' | 'take_over' | 'release'

export interface DesktopControl {
  controller: 'human' | 'agent'
  controllerUserId?: string | null
  epoch: string | number
}

export interface DesktopState {
  control: DesktopControl
  controllerName?: string
  access?: DesktopAccess
  lockedAppId?: string | null
  watchers: NameOnly[]
  os?: 'linux' | 'darwin'
  attention?: 'system_dialog'
  lastChange?: { reason: 'taken_over' | 'released' | 'idle'; byName?: string }
}

export interface DesktopSession extends RemoteSession {
  /** Of the relay's socket, which `relay: false` forbids. */
  path: string
  relay?: boolean
}

export interface DesktopGrants {
  grants: { userId: string; name?: string; mode: RemoteMode; allowedAppId: string | null }[]
  candidates?: { userId: string; name: string }[]
}

export interface RemoteApp {
  appId: string
  name: string
  pid: number
  windowId?: string | number
  minimized: boolean
  category?: Open<'ai'>
}

export type ViewTarget =
  | { kind: 'desktop' }
  | {
      kind: 'app'
      appId: string
      pid?: number
      windowId?: string | number
      fitViewport?: { width: number; height: number; restoreOnClose: true }
    }

export interface DesktopView {
  apps: RemoteApp[]
  capabilities: { singleApp: boolean; dynamicResize: boolean }
  target: ViewTarget
}

type ComputerUseFigure =
  `level${1 | 2 | 3}` | 'screenshots' | 'checksPassed' | 'checksFailed' | 'unknown' | 'refused' | 'handbacks'

export interface ComputerUse {
  turns: number
  totals: Record<ComputerUseFigure, number>
}

/** How setting up a session went, with whatever measurements there are. */
export interface DesktopOutcome {
  reason: string
  ms: number
  [measurement: string]: unknown
}

/** `url` is an object address, which the caller releases. "requested": a picture is being taken, ask again. */
export type DesktopThumbnail = { url: string; capturedAt: Iso } | { state: 'desktop_off' | 'requested' }

const at = addressesOf('desktops')
const signalling = signallingOf('desktops')

const failureOf = async (response: Response): Promise<{ error?: string; code?: string }> =>
  (await response.json().catch(() => null)) ?? {}

async function clipboardRequest(address: string, options?: Parameters<typeof httpRaw>[1]): Promise<Response> {
  const response = await httpRaw(address, options)
  if (!response.ok) throw new Error((await failureOf(response)).error ?? `HTTP ${response.status}`)
  return response
}

export const desktop = (computerId: string, watching = false, agentId?: string) =>
  get<DesktopState>(at(computerId, formQuery({ watching: flag(watching), agentId })))
export const desktopControl = (
  computerId: string,
  action: DesktopControlAction,
  agentId?: string,
  sessionId?: string,
) =>
  post<{ control: DesktopControl; sessionMode?: RemoteMode }>(at(computerId, '/control', agentId), {
    action,
    sessionId: sessionId || undefined,
  })
export const computerUse = (computerId: string, agentId: string, days = 7) =>
  get<ComputerUse>(at(computerId, path`/computer-use?agentId=${agentId}&days=${days}`))
export const desktopGrants = (computerId: string, agentId?: string) =>
  get<DesktopGrants>(at(computerId, '/grants', agentId))
export const setDesktopGrant = (
  computerId: string,
  userId: string,
  mode: RemoteMode,
  agentId?: string,
  allowedAppId?: string | null,
) => put<DesktopGrants>(at(computerId, path`/grants/${userId}`, agentId), { mode, allowedAppId })
export const removeDesktopGrant = (computerId: string, userId: string, agentId?: string) =>
  del<DesktopGrants>(at(computerId, path`/grants/${userId}`, agentId))
export const desktopSession = (computerId: string, mode: RemoteMode, agentId?: string) =>
  post<DesktopSession>(at(computerId, '/sessions', agentId), { mode })
export const desktopDirect = signalling.direct
export const desktopSendCandidates = signalling.sendCandidates
export const desktopReadCandidates = signalling.readCandidates
export const desktopUpgrade = signalling.upgrade
export const desktopOutcome = (computerId: string, sessionId: string, outcome: DesktopOutcome, agentId?: string) =>
  post(at(computerId, path`/sessions/${sessionId}/outcome`, agentId), outcome)
export const desktopApps = (computerId: string, { agentId, refresh }: { agentId?: string; refresh?: boolean } = {}) =>
  get<DesktopView & { enabled: boolean; lockedAppId: string | null }>(
    at(computerId, `/apps${formQuery({ agentId, refresh: flag(refresh) })}`),
  )
export const desktopSetTarget = (computerId: string, target: ViewTarget, agentId?: string) =>
  post<DesktopView>(at(computerId, '/target', agentId), { target })
export async function desktopThumbnail(computerId: string, agentId?: string): Promise<DesktopThumbnail> {
  const response = await httpRaw(at(computerId, '/thumbnail', agentId))
  if (!response.ok) return { state: (await failureOf(response)).code === 'desktop_off' ? 'desktop_off' : 'requested' }
  const capturedAt = response.headers.get('x-captured-at') ?? new Date().toISOString()
  return { url: URL.createObjectURL(await response.blob()), capturedAt }
}
export async function desktopWriteClipboardImage(
  computerId: string,
  image: Blob,
  agentId?: string,
): Promise<{ ok: true }> {
  const headers = { 'Content-Type': 'image/png' }
  await clipboardRequest(at(computerId, '/clipboard/image', agentId), { method: 'POST', headers, body: image })
  return { ok: true }
}
/** `null` when the computer's clipboard holds no picture. */
export async function desktopReadClipboardImage(computerId: string, agentId?: string): Promise<Blob | null> {
  const response = await clipboardRequest(at(computerId, '/clipboard/image', agentId))
  return response.status === 204 ? null : response.blob()
}
