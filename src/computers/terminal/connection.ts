// One connection to one terminal session of a work computer: direct where that works, else through the relay.
//
// 1. The direct road has a head start. After it the relay carries, and a direct channel that still opens takes over.
// 2. A take-over loses, doubles and reorders nothing typed: input waits until the relay has said goodbye.
// 3. A computer that refused the direct road is not asked again for a while, by any panel.
// 4. Nothing is reported after `close`, and a channel that opens then is closed.
// 5. It never connects again by itself; it only passes on the computer's wish for that.
import type { RemoteMode, RemoteSession } from '@/core/api/computers/remote-sessions'
import type { Grid } from '@/core/api/computers/terminal-wire'
import { extendedApi } from '@/core/api/extended'
import type { Bytes } from '@/core/rules/bytes'
import { MAIN_SESSION } from '@/core/rules/computers/terminal-names'
import { errorStatus } from '@/core/transport/api-error'
import { wsOrigin } from '@/core/transport/origin'
import type { DirectChannel } from '../channels/direct-channel'
import { openDirectChannel } from '../channels/open-channel'
import { measureRttMs } from '../channels/peer-stats'
import { refusalText } from '../desktop/messages'

const TERMINAL_RELAY_RACE_MS = 1600
const TERMINAL_DIRECT_COOLDOWN_MS = 20_000
const TERMINAL_RTT_REFRESH_MS = 10_000
const RELAY_GOODBYE_MS = 2000
const SET_UP_ANEW = 4409

export const directCooldownUntil = new Map<string, number>()

export type TerminalConnectionState = 'connecting' | 'open' | 'closed' | 'unavailable'

export interface TerminalLinkInfo {
  kind: 'direct' | 'relay'
  rttMs: number | null
}

interface TerminalTransport {
  grant: Grant
  isOpen(): boolean
  send(message: string | Bytes): void
  close(): void
}

type Grant = RemoteSession & { path: string; mode: RemoteMode }

interface TerminalTarget {
  computerId: string
  agentId?: string
  tmuxSession: string
  loginCli?: string
}

interface ConnectionOwner {
  mayType(): boolean
  grid(): Grid
  onState(state: TerminalConnectionState, error?: string): void
  onLink(link: TerminalLinkInfo): void
  onMessage(message: string | ArrayBuffer): void
  onSetUpAnew(): void
  /** The session has ended for good. */
  onGone(): void
}

export class TerminalConnection {
  private readonly ended = new AbortController()
  private transport: TerminalTransport | null = null
  /** What was sent while the relay says goodbye. */
  private held: (string | Bytes)[] | null = null
  private rttTimer: ReturnType<typeof setInterval> | undefined

  constructor(
    private readonly target: TerminalTarget,
    private readonly owner: ConnectionOwner,
  ) {
    this.connect().catch((error) => {
      if (this.ended.signal.aborted || this.transport) return
      if (errorStatus(error) === 404 && target.tmuxSession !== MAIN_SESSION) owner.onGone()
      else owner.onState('closed', refusalText(error))
    })
  }

  get isOpen(): boolean {
    return this.transport?.isOpen() ?? false
  }

  /** Dropped unless the link is open. */
  send(message: string | Bytes): void {
    if (!this.isOpen) return
    if (this.held) this.held.push(message)
    else this.transport?.send(message)
  }

  /** Asks for the right to type on the link that stands. */
  async upgrade(grant = this.transport?.grant): Promise<boolean> {
    if (!grant) return false
    const { computerId, agentId } = this.target
    const { upgraded } = await extendedApi
      .terminalUpgrade(computerId, grant.sessionId, agentId)
      .catch(() => ({ upgraded: false }))
    if (upgraded) grant.mode = 'control'
    return upgraded
  }

  close(): void {
    this.release()
    this.ended.abort()
    clearInterval(this.rttTimer)
    this.transport?.close()
    this.transport = null
  }

  private async connect(): Promise<void> {
    const { computerId, agentId, loginCli } = this.target
    const { signal } = this.ended
    const { terminalAvailable } = await extendedApi.terminal(computerId, agentId)
    signal.throwIfAborted()
    if (terminalAvailable !== true) return this.owner.onState('unavailable')

    const grant = await this.requestGrant(loginCli)
    if ((directCooldownUntil.get(computerId) ?? 0) > Date.now()) return this.openRelay(grant)

    const attempt = openDirectChannel('terminal', { computerId, agentId, grant, signal }).then(async ({ channel }) => {
      if (channel) await this.attach(channel, grant)
      else if (!signal.aborted) directCooldownUntil.set(computerId, Date.now() + TERMINAL_DIRECT_COOLDOWN_MS)
      return channel ? 'direct' : 'failed'
    })
    const headStart = new Promise<'slow'>((resolve) => setTimeout(resolve, TERMINAL_RELAY_RACE_MS, 'slow'))
    const outcome = await Promise.race([attempt, headStart])
    signal.throwIfAborted()
    // A slow attempt may still use its grant, so the relay gets another.
    if (outcome !== 'direct') this.openRelay(outcome === 'failed' ? grant : await this.requestGrant())
  }

  private async requestGrant(loginCli?: string): Promise<Grant> {
    const { computerId, agentId, tmuxSession } = this.target
    const mode = this.owner.mayType() ? 'control' : 'view'
    const request = {
      mode,
      tmuxSession,
      ...(mode === 'control' && loginCli && { loginCli }),
      ...this.owner.grid(),
    } as const
    const grant = await extendedApi.terminalSession(computerId, request, agentId)
    this.ended.signal.throwIfAborted()
    return { ...grant, mode }
  }

  private openRelay(grant: Grant): void {
    // The direct channel has opened while the second grant was on its way.
    if (this.transport) return
    const socket = new WebSocket(wsOrigin() + grant.path)
    socket.binaryType = 'arraybuffer'
    const relay: TerminalTransport = {
      grant,
      isOpen: () => socket.readyState === WebSocket.OPEN,
      send: (message) => socket.send(message),
      close: () => socket.close(),
    }
    this.transport = relay
    this.owner.onLink({ kind: 'relay', rttMs: null })
    socket.onopen = () => this.opened(relay)
    socket.onmessage = ({ data }) => this.transport === relay && this.owner.onMessage(data)
    socket.onclose = ({ code }) => {
      if (this.transport !== relay) return this.release()
      this.transport = null
      if (code === SET_UP_ANEW) this.owner.onSetUpAnew()
      else this.owner.onState('closed')
    }
  }

  private async attach(channel: DirectChannel, grant: Grant): Promise<void> {
    directCooldownUntil.delete(this.target.computerId)
    if (grant.mode === 'view' && this.owner.mayType()) await this.upgrade(grant)
    if (this.ended.signal.aborted) return channel.close()

    const relay = this.transport
    if (relay?.isOpen()) {
      this.held = []
      setTimeout(() => this.release(), RELAY_GOODBYE_MS)
    }
    const direct: TerminalTransport = {
      grant,
      isOpen: () => channel.isOpen,
      send: (message) => channel.send(message),
      close: () => channel.close(),
    }
    this.transport = direct
    relay?.close()

    this.owner.onLink({ kind: 'direct', rttMs: channel.rttMs })
    this.rttTimer = setInterval(async () => {
      const rttMs = await measureRttMs(channel.pc)
      if (rttMs && this.transport === direct) this.owner.onLink({ kind: 'direct', rttMs })
    }, TERMINAL_RTT_REFRESH_MS)
    channel.attach({
      onMessage: (message) => this.owner.onMessage(message),
      onClose: () => {
        this.close()
        this.owner.onState('closed')
      },
    })
    await this.opened(direct)
  }

  private async opened(transport: TerminalTransport): Promise<void> {
    // The right to type may have come while the link was being set up.
    if (transport.grant.mode === 'view' && this.owner.mayType()) await this.upgrade(transport.grant)
    if (this.transport === transport) this.owner.onState('open')
  }

  private release(): void {
    const { held } = this
    this.held = null
    for (const message of held ?? []) this.send(message)
  }
}
