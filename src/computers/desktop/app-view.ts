// Shows one application's window in place of the whole desktop.
import type { DesktopView, ViewTarget } from '@/core/api/computers/desktops'
import { extendedApi } from '@/core/api/extended'
import { IS_COARSE_POINTER } from '@/core/device/screen'
import { findAppById, suggestFrameSize, targetOf } from './app-view-rules'
import type { RemotePointer } from './input/pointer'
import { preferences } from './preferences'
import type { SessionState, SharedState } from './session-state'

const REFRESH_MS = 6000

export class AppView {
  private timer: ReturnType<typeof setInterval> | undefined
  /** A list that was asked for before a change of target would bring the old target back. */
  private changes = 0
  private changing = Promise.resolve()

  constructor(
    private readonly state: SharedState,
    private readonly pointer: RemotePointer,
  ) {}

  followMode(before: SessionState['mode']): void {
    if (!this.state.now.mode) clearInterval(this.timer)
    else if (!before) {
      void this.refreshApps()
      this.timer = setInterval(() => {
        const { viewTarget, appsBusy } = this.state.now
        if (viewTarget.kind === 'app' && !appsBusy && !document.hidden) void this.refreshApps(true)
      }, REFRESH_MS)
    }
  }

  /** With `refresh` the computer looks again. */
  refreshApps = async (refresh = false): Promise<void> => {
    const { state, changes } = this
    const { computerId, agentId } = state.place
    const list = await extendedApi.desktopApps(computerId, { agentId, refresh }).catch(() => null)
    if (!list || changes !== this.changes) return
    const { lockedAppId = state.now.lockedAppId } = list
    state.set({ appsEnabled: list.enabled, lockedAppId, ...this.read(list) })
  }

  selectTarget = (target: ViewTarget): Promise<void> => {
    this.changing = this.change(target)
    return this.changing
  }

  private async change(target: ViewTarget): Promise<void> {
    const { state } = this
    const { computerId, agentId } = state.place
    state.set({ appsBusy: true, error: null })
    try {
      state.set(this.read(await extendedApi.desktopSetTarget(computerId, this.fitted(target), agentId)))
      this.changes++
      this.pointer.resetTouchViewport()
    } catch (error) {
      state.fail('target', error)
    }
    state.set({ appsBusy: false })
  }

  toggleFitAppViewport = (): void => {
    const { fitAppViewport, viewTarget } = this.state.now
    preferences.fitAppViewport.save(fitAppViewport ? '0' : '1')
    this.state.set({ fitAppViewport: !fitAppViewport })
    if (viewTarget.kind === 'app') void this.selectTarget(targetOf(viewTarget))
  }

  /** Gives the employee its whole desktop back, also from an application that is only now coming to the front. */
  async leave(): Promise<void> {
    if (this.state.now.appsBusy) await this.changing
    const { now, place } = this.state
    if (now.viewTarget.kind !== 'app' || now.lockedAppId) return
    this.state.set({ viewTarget: { kind: 'desktop' } })
    await extendedApi.desktopSetTarget(place.computerId, { kind: 'desktop' }, place.agentId).catch(() => {})
  }

  private fitted(target: ViewTarget): ViewTarget {
    const { fitAppViewport, appCapabilities } = this.state.now
    if (target.kind !== 'app' || target.fitViewport || !fitAppViewport || !appCapabilities.dynamicResize) return target
    const viewer = { width: innerWidth, height: innerHeight, compact: IS_COARSE_POINTER }
    const size = suggestFrameSize({ ...viewer, reserveTrackpad: this.pointer.hasPad })
    return { ...target, fitViewport: { ...size, restoreOnClose: true } }
  }

  private read({ apps, capabilities, target }: DesktopView): Partial<SessionState> {
    const name = target.kind === 'app' ? findAppById(apps, target.appId)?.name : undefined
    const lastKnownName = name ?? this.state.now.lastKnownName
    return { remoteApps: apps, appCapabilities: capabilities, viewTarget: target, lastKnownName, appsLoaded: true }
  }
}
