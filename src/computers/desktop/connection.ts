// One RFB session on a host element.
//
// 1. Every connect and disconnect begins a new generation. What an older one still finds is closed and never shown.
// 2. View and control change in place, without a new connection.
// 3. The keyboard exists only in control mode, and lets go of every key when it ends.
import type { RemoteMode } from '@/core/api/computers/remote-sessions'
import { extendedApi } from '@/core/api/extended'
import { readSelectedPairStats } from '../channels/peer-stats'
import type { RemoteClipboard } from './input/clipboard'
import { attachRemoteKeyboard, type RemoteKeyboard } from './input/remote-keyboard'
import { type Size, storeFrame } from './preferences'
import { type DesktopRouteInfo, networkConnection, pickDesktopQuality, readNetworkHints } from './quality'
import type { RfbClient } from './rfb-client'
import { loadRfbModule } from './rfb-module'
import { findRoad, type Road } from './road'
import type { DesktopFailure, SharedState } from './session-state'

const REMEASURE_MS = 10_000

/** The canvas is as large as the remote picture. */
function watchFrame(canvas: HTMLCanvasElement, onSize: (size: Size) => void): () => void {
  const report = () => {
    const { width, height } = canvas
    if (width > 1 && height > 1) onSize({ width, height })
  }
  const observer = new MutationObserver(report)
  observer.observe(canvas, { attributeFilter: ['width', 'height'] })
  return () => observer.disconnect()
}

export class DesktopConnection {
  host: HTMLElement | null = null
  sessionId: string | null = null
  keyboard: RemoteKeyboard | null = null
  private generation = 0
  private routeInfo: DesktopRouteInfo = { route: 'relay' }
  private stopWatching = () => {}
  private hasAskedForBackdrop = false

  constructor(
    private readonly state: SharedState,
    private readonly clipboard: RemoteClipboard,
    /** The other end or the network has ended the session. */
    private readonly onLost: () => void,
  ) {}

  /** The result says whether nobody has connected or disconnected since. */
  mark(): () => boolean {
    const { generation } = this
    return () => generation === this.generation
  }

  async connect(mode: RemoteMode): Promise<void> {
    if (!this.host) return
    const { state } = this
    const began = Date.now()
    this.end()
    state.set({ mode: null, failed: null, connecting: began })
    const isCurrent = this.mark()
    this.fetchBackdrop()

    const finding = findRoad(state.place, mode, isCurrent)
    try {
      const [{ RfbClient }, road] = await Promise.all([loadRfbModule(), finding])
      if (isCurrent() && typeof road === 'string')
        return this.giveUp(road === 'unreachable' && state.now.reconnecting ? 'dropped' : road)
      if (isCurrent() && typeof road !== 'string' && this.host)
        return this.open(RfbClient, this.host, road, mode, began)
      if (isCurrent()) this.disconnect()
      abandon(finding)
    } catch (error) {
      abandon(finding)
      if (isCurrent()) throw error
    }
  }

  disconnect(): void {
    this.giveUp(null)
  }

  giveUp(failed: DesktopFailure | null): void {
    this.end()
    this.state.set({ mode: null, connecting: null, reconnecting: false, failed })
  }

  switchTo(mode: RemoteMode): void {
    const { state, host } = this
    const { client } = state
    if (!client || !host) return
    this.keyboard?.detach()
    this.keyboard = mode === 'view' ? null : attachRemoteKeyboard(host, client, () => state.now.os, this.clipboard)
    // In this order, so that a drag can still be let go.
    state.set({ mode })
    client.viewOnly = mode === 'view'
  }

  readonly applyQuality = (): void => {
    const { client, now } = this.state
    const facts = { ...this.routeInfo, ...readNetworkHints() }
    if (client) [client.qualityLevel, client.compressionLevel] = pickDesktopQuality(now.qualityPreset, facts)
  }

  private open(Client: typeof RfbClient, host: HTMLElement, road: Road, mode: RemoteMode, began: number): void {
    const { state } = this
    const channel = typeof road.transport === 'string' ? null : road.transport
    let { report } = road
    const reportOnce = (firstFrameMs?: number) => {
      report?.(firstFrameMs)
      report = undefined
    }
    const client: RfbClient = new Client(host, road.transport, {
      onReady() {
        reportOnce(Date.now() - began)
        if (state.client === client) state.set({ connecting: null, reconnecting: false })
      },
      onEnded: () => {
        reportOnce()
        if (state.client !== client) return
        this.disconnect()
        this.onLost()
      },
      onCutText: (text) => state.client === client && this.clipboard.receiveText(text),
    })
    state.client = client
    this.sessionId = road.sessionId
    this.routeInfo = channel ? { route: 'direct', pair: channel.pair, rttMs: channel.rttMs } : { route: 'relay' }
    client.applyZoomMode(state.now.zoomed)
    this.applyQuality()
    this.stopWatching = this.watch(client, channel?.pc)
    state.set({ route: this.routeInfo.route })
    this.switchTo(mode)
  }

  /** Follows the picture's size and the network's speed. */
  private watch({ canvas }: RfbClient, pc: RTCPeerConnection | undefined): () => void {
    const { state, routeInfo, applyQuality } = this
    const stopFrame = watchFrame(canvas, (frame) => {
      // Pixel for pixel, the canvas holds only what fits the box.
      if (state.now.zoomed) return
      state.set({ frame })
      storeFrame(state.place.computerId, frame)
    })
    const timer = setInterval(async () => {
      const { pair, rttMs } = pc ? await readSelectedPairStats(pc) : routeInfo
      Object.assign(routeInfo, { pair: pair ?? routeInfo.pair, rttMs })
      applyQuality()
    }, REMEASURE_MS)
    networkConnection()?.addEventListener('change', applyQuality)
    return () => {
      stopFrame()
      clearInterval(timer)
      networkConnection()?.removeEventListener('change', applyQuality)
    }
  }

  private end(): void {
    const { client } = this.state
    this.generation++
    this.clipboard.cancel()
    this.keyboard?.detach()
    this.stopWatching()
    this.keyboard = null
    this.sessionId = null
    this.state.client = null
    client?.close()
  }

  private fetchBackdrop(): void {
    if (this.hasAskedForBackdrop) return
    this.hasAskedForBackdrop = true
    const { computerId, agentId } = this.state.place
    extendedApi.desktopThumbnail(computerId, agentId).then(
      (shot) => {
        if (!('url' in shot)) return
        if (this.host) this.state.set({ backdrop: shot.url })
        else URL.revokeObjectURL(shot.url)
      },
      () => {},
    )
  }
}

function abandon(finding: ReturnType<typeof findRoad>): void {
  finding.then(
    (road) => {
      if (typeof road === 'string' || typeof road.transport === 'string') return
      road.transport.close()
      road.report?.()
    },
    () => {},
  )
}
