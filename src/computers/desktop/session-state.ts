// All that a desktop's screens show. The connection, the input and the application view each write their part of it.
import { createStore } from 'zustand/vanilla'
import type { DesktopAccess, DesktopControl, DesktopView } from '@/core/api/computers/desktops'
import type { RemoteMode } from '@/core/api/computers/remote-sessions'
import { IDENTITY_VIEWPORT, type Point } from './input/touch-rules'
import { desktopErrorText } from './messages'
import { preferences, readStoredFrame } from './preferences'
import type { DesktopRouteInfo } from './quality'
import type { RfbClient } from './rfb-client'
import type { DesktopPlace } from './road'

export type DesktopFailure = 'dropped' | 'unavailable' | 'unreachable'

const NOTICE_MS = 4000

const initialState = (computerId: string) => ({
  control: null as DesktopControl | null,
  controllerName: undefined as string | undefined,
  watchers: [] as string[],
  access: 'admin' as DesktopAccess,
  lockedAppId: null as string | null,
  os: 'linux' as 'linux' | 'darwin',
  attention: false,
  /** Why there is no desktop: 403 or 404. */
  missing: undefined as number | undefined,
  mine: false,
  someoneElse: false,
  askTakeOver: false,

  mode: null as RemoteMode | null,
  /** When the present connect began. */
  connecting: null as number | null,
  reconnecting: false,
  failed: null as DesktopFailure | null,
  route: null as DesktopRouteInfo['route'] | null,
  backdrop: null as string | null,
  frame: readStoredFrame(computerId),
  qualityPreset: preferences.quality.read(),

  busy: false,
  error: null as string | null,
  notice: null as string | null,

  pointerMode: preferences.pointerMode.read(),
  trackpadPadMode: preferences.trackpadPad.read(),
  trackpadSensitivity: preferences.sensitivity.read(),
  trackpadUsed: false,
  cursor: { x: 0.5, y: 0.5 } as Point,
  cursorPulse: null as (Point & { button: 0 | 2; seq: number }) | null,
  dragging: false,
  rightClickArmed: false,
  touchViewport: IDENTITY_VIEWPORT,
  zoomed: false,
  clipboardTransfer: null as 'uploading' | 'downloading' | null,

  appsEnabled: false,
  appsLoaded: false,
  appsBusy: false,
  appCapabilities: { singleApp: false, dynamicResize: false },
  remoteApps: [] as DesktopView['apps'],
  viewTarget: { kind: 'desktop' } as DesktopView['target'],
  lastKnownName: undefined as string | undefined,
  fitAppViewport: preferences.fitAppViewport.read() === '1',
})

export type SessionState = ReturnType<typeof initialState>

export class SharedState {
  readonly store
  /** The RFB client of the open session. */
  client: RfbClient | null = null
  private noticeTimer: ReturnType<typeof setTimeout> | undefined

  constructor(readonly place: DesktopPlace) {
    this.store = createStore(() => initialState(place.computerId))
  }

  get now(): SessionState {
    return this.store.getState()
  }

  /** The client, while it takes input. */
  get controlled(): RfbClient | null {
    return this.now.mode === 'control' ? this.client : null
  }

  set(change: Partial<SessionState>): void {
    this.store.setState(change)
  }

  notify(notice: string, milliseconds = NOTICE_MS): void {
    clearTimeout(this.noticeTimer)
    this.noticeTimer = setTimeout(() => this.set({ notice: null }), milliseconds)
    this.set({ notice })
  }

  fail(what: string, error: unknown): void {
    console.warn(`[desktop] ${what}`, error)
    this.set({ error: desktopErrorText(error) })
  }
}
