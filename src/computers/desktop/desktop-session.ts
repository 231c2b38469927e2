// One person at one work computer: who controls it, and what the person may do about that.
//
// 1. The server says who controls. An answer that was asked for before the person's own change is dropped.
// 2. Whoever loses control keeps the picture and is told why; whoever gains it elsewhere gets it here too.
// 3. A lost connection comes back by itself, unless it has done so within the last 30 s.
// 4. A picture that is only watched rests while the page is hidden for long. One in control never does.
// 5. After `disconnect`, nothing that was under way connects.
import type { DesktopControl, DesktopControlAction, DesktopState } from '@/core/api/computers/desktops'
import { extendedApi } from '@/core/api/extended'
import { translate } from '@/core/i18n'
import { onContextEnding } from '@/core/session/session'
import { errorStatus } from '@/core/transport/api-error'
import { AppView } from './app-view'
import { DesktopConnection } from './connection'
import { RemoteClipboard } from './input/clipboard'
import { RemotePointer } from './input/pointer'
import { isDesktopMissingError, lostControlNotice } from './messages'
import { type DesktopQualityPreset, preferences } from './preferences'
import type { DesktopPlace } from './road'
import { type SessionState, SharedState } from './session-state'

const POLL_MS = { open: 3000, closed: 10_000 }
const LOST_NOTICE_MS = 8000
const RECONNECT_PAUSE_MS = 30_000
const HIDDEN_VIEW_SUSPEND_MS = 30_000

type Timer = ReturnType<typeof setTimeout> | undefined

/** For an action whose failure is shown as the session's `error` and concerns nobody else. */
export const quietly = (action: Promise<unknown>): void => void action.catch(() => {})

export class DesktopSession {
  readonly state: SharedState
  readonly clipboard: RemoteClipboard
  readonly connection: DesktopConnection
  readonly pointer: RemotePointer
  readonly apps: AppView
  private pollTimer: Timer
  private hiddenTimer: Timer
  private isStarted = false
  private isSuspended = false
  private reconnectedAt = -Infinity
  /** Odd while the person's own change of control is under way. */
  private controlStamp = 0

  constructor(
    private readonly place: DesktopPlace,
    private readonly options: { userId: string | undefined; keepWatching?: boolean },
  ) {
    this.state = new SharedState(place)
    this.clipboard = new RemoteClipboard(this.state)
    this.connection = new DesktopConnection(this.state, this.clipboard, () => void this.reconnect())
    this.pointer = new RemotePointer(this.state)
    this.apps = new AppView(this.state, this.pointer)
  }

  /** Returns its stop. */
  start(): () => void {
    const unsubscribe = this.state.store.subscribe(this.follow)
    // Once the person has signed out or changed company, the computer no longer listens.
    const stopHearing = onContextEnding((waitFor) => waitFor(this.apps.leave()))
    document.addEventListener('visibilitychange', this.onVisibilityChange)
    this.isStarted = true
    this.poll()
    return () => {
      this.isStarted = false
      this.disconnect()
      unsubscribe()
      stopHearing()
      document.removeEventListener('visibilitychange', this.onVisibilityChange)
      clearTimeout(this.pollTimer)
      void this.apps.leave()
      URL.revokeObjectURL(this.state.now.backdrop ?? '')
    }
  }

  view = () => quietly(this.act(() => this.connection.connect('view')))
  resume = () => quietly(this.act(() => this.connection.connect('control')))
  take = () => quietly(this.takeAndOperate('take'))
  takeOver = () => this.state.set({ askTakeOver: this.state.now.someoneElse })
  cancelTakeOver = () => this.state.set({ askTakeOver: false })

  confirmTakeOver = () => {
    this.cancelTakeOver()
    quietly(this.takeAndOperate('take_over'))
  }

  /** Rejects when it is refused. */
  takeControlOnly = () => this.act(() => this.changeControl(this.state.now.someoneElse ? 'take_over' : 'take'))

  /** Rejects when it is refused. */
  release = () =>
    this.act(async () => {
      const { connection, state } = this
      const { keepWatching } = this.options
      const { mode } = state.now
      if (!keepWatching || !mode) this.disconnect()
      const isCurrent = connection.mark()
      const kept = (mode === 'control' && connection.sessionId) || undefined
      const { sessionMode } = await this.changeControl('release', kept)
      const isStillOpen = mode === 'view' || sessionMode === 'view'
      if (keepWatching && isCurrent() && !isStillOpen) await connection.connect('view')
    })

  retry = () => {
    this.reconnectedAt = -Infinity
    quietly(this.act(() => this.connectAsControlStands(this.refreshDesktopState().catch(() => {}))))
  }

  disconnect = () => {
    this.isSuspended = false
    this.connection.disconnect()
  }

  setQualityPreset = (preset: DesktopQualityPreset) => {
    this.state.set({ qualityPreset: preferences.quality.save(preset) })
    this.connection.applyQuality()
  }

  private async act(action: () => Promise<unknown>): Promise<void> {
    const { state } = this
    state.set({ busy: true, error: null })
    try {
      await action()
    } catch (error) {
      state.set({ connecting: null, reconnecting: false })
      state.fail('action', error)
      throw error
    } finally {
      state.set({ busy: false })
    }
  }

  private takeAndOperate(action: DesktopControlAction): Promise<void> {
    return this.act(async () => {
      await this.changeControl(action)
      await this.upgradeToControl()
    })
  }

  private async changeControl(action: DesktopControlAction, sessionId?: string) {
    const { computerId, agentId } = this.place
    this.controlStamp++
    const answer = await extendedApi
      .desktopControl(computerId, action, agentId, sessionId)
      .finally(() => this.controlStamp++)
    this.storeControl(answer.control)
    return answer
  }

  private async upgradeToControl(): Promise<void> {
    const { connection, state } = this
    const { computerId, agentId } = this.place
    const isCurrent = connection.mark()
    const sessionId = state.now.mode === 'view' && connection.sessionId
    const answer = sessionId ? await extendedApi.desktopUpgrade(computerId, sessionId, agentId).catch(() => null) : null
    if (!isCurrent()) return
    if (!answer?.upgraded) await connection.connect('control')
    else if (state.now.mine) connection.switchTo('control')
  }

  private storeControl(control: DesktopControl): void {
    const isHuman = control.controller === 'human'
    const mine = isHuman && control.controllerUserId === this.options.userId
    const someoneElse = isHuman && !mine
    // Control that was lost and regained between two answers has turned the session to view as well.
    const isUnbroken = mine && control.epoch === this.state.now.control?.epoch
    this.state.set({ control, mine, someoneElse, askTakeOver: this.state.now.askTakeOver && someoneElse })
    if (!isUnbroken && this.state.now.mode === 'control') this.connection.switchTo('view')
  }

  private applyDesktopState(desktop: DesktopState): void {
    const { state } = this
    const before = state.now
    this.storeControl(desktop.control)
    if (before.mine && !state.now.mine && before.control?.epoch !== desktop.control.epoch)
      state.notify(lostControlNotice(desktop.lastChange), LOST_NOTICE_MS)
    state.set({
      controllerName: desktop.controllerName,
      access: desktop.access ?? 'admin',
      lockedAppId: desktop.lockedAppId ?? null,
      watchers: desktop.watchers?.map(({ name }) => name || translate('desktop.colleague')) ?? before.watchers,
      os: desktop.os ?? 'linux',
      attention: desktop.attention === 'system_dialog',
      missing: undefined,
    })
  }

  private async refreshDesktopState(): Promise<void> {
    const { computerId, agentId } = this.place
    const stamp = this.controlStamp
    try {
      const desktop = await extendedApi.desktop(computerId, this.state.client !== null, agentId)
      if (stamp === this.controlStamp && stamp % 2 === 0) this.applyDesktopState(desktop)
    } catch (error) {
      if (isDesktopMissingError(error)) this.state.set({ missing: errorStatus(error) })
      throw error
    }
  }

  private readonly poll = (): void => {
    clearTimeout(this.pollTimer)
    if (!this.isStarted) return
    this.pollTimer = setTimeout(this.poll, this.state.now.mode ? POLL_MS.open : POLL_MS.closed)
    this.refreshDesktopState().catch(
      (error) => isDesktopMissingError(error) || console.warn('[desktop] refresh', error),
    )
  }

  private readonly follow = (now: SessionState, before: SessionState): void => {
    if (now.mode !== before.mode) {
      this.poll()
      this.armSuspension()
      this.pointer.followMode()
      this.apps.followMode(before.mode)
    }
    const { mine, mode, busy, connecting } = this.state.now
    if (mine && mode === 'view' && !busy && !connecting) quietly(this.act(() => this.upgradeToControl()))
  }

  private async connectAsControlStands(freshState: Promise<void>): Promise<void> {
    const isCurrent = this.connection.mark()
    try {
      await freshState
    } catch (error) {
      if (isCurrent()) throw error
    }
    if (isCurrent()) await this.connection.connect(this.state.now.mine ? 'control' : 'view')
  }

  private async reconnect(): Promise<void> {
    const drop = () => this.connection.giveUp('dropped')
    if (Date.now() - this.reconnectedAt < RECONNECT_PAUSE_MS) return drop()
    this.reconnectedAt = Date.now()
    this.state.set({ reconnecting: true, connecting: Date.now() })
    await this.connectAsControlStands(this.refreshDesktopState()).catch(drop)
  }

  private armSuspension(): void {
    clearTimeout(this.hiddenTimer)
    if (!document.hidden || this.state.now.mode !== 'view') return
    this.hiddenTimer = setTimeout(() => {
      this.disconnect()
      this.isSuspended = true
    }, HIDDEN_VIEW_SUSPEND_MS)
  }

  private readonly onVisibilityChange = (): void => {
    this.armSuspension()
    if (document.hidden || !this.isSuspended) return
    this.isSuspended = false
    this.state.set({ connecting: Date.now() })
    this.connectAsControlStands(this.refreshDesktopState())
      .catch(() => this.connection.connect('view'))
      .catch((error) => {
        console.warn('[desktop] resume', error)
        this.connection.giveUp('dropped')
      })
  }
}
