// One opening of the AI workspace: its session, and the shortcut over a direct channel that the page offers its frame.
//
// 1. A session that was granted is always closed, also one that arrives after the stop.
// 2. Only the frame's own window is heard, and only its origin is spoken to.
// 3. A request that can't go over the channel is answered at once with `ok` false, so that the frame takes its own road.
import type { AiWorkspaceSession } from '@/core/api/computers/ai-workspaces'
import type { RemoteMode } from '@/core/api/computers/remote-sessions'
import { extendedApi } from '@/core/api/extended'
import { translate } from '@/core/i18n'
import { fieldsOf, isString, stringOrNull, trimmedOrNull, type UnknownRecord } from '@/core/rules/values'
import { SERVER_ORIGIN } from '@/core/transport/origin'
import { refusalText } from '../desktop/messages'
import { openAiWorkspaceDirectChannel, type P2PHttpChannel } from './http-channel'
import { P2P_SW_SCOPE, registerP2PServiceWorker } from './service-worker'

export type WorkspaceView =
  | { phase: 'loading' }
  | { phase: 'unavailable' | 'error'; message: string }
  | { phase: 'ready'; address: string; mode: RemoteMode; uiReady: boolean; direct: { rttMs: number | null } | null }

interface WorkspaceOptions {
  computerId: string
  agentId?: string
  canControl: boolean
  threadId?: string
  frameWindow(): Window | null | undefined
  onView(view: WorkspaceView): void
  onThread(threadId: string | null): void
}

type Post = (message: object, transfer?: Transferable[]) => void

/** It may leave with the page, so it can't wait for an answer or carry the login's headers. */
function closeAiWorkspaceSession({ sessionId, uiToken }: AiWorkspaceSession): void {
  if (!uiToken) return
  const address = `${SERVER_ORIGIN}${P2P_SW_SCOPE}${encodeURIComponent(sessionId)}/close?t=${encodeURIComponent(uiToken)}`
  if (!SERVER_ORIGIN && navigator.sendBeacon?.(address)) return
  fetch(address, { method: 'POST', keepalive: true, mode: SERVER_ORIGIN ? 'no-cors' : 'same-origin' }).catch(() => {})
}

export class WorkspaceSession {
  private readonly stopping = new AbortController()
  private view: WorkspaceView = { phase: 'loading' }
  private grant: AiWorkspaceSession | undefined
  private channel: P2PHttpChannel | null = null

  constructor(private readonly options: WorkspaceOptions) {
    window.addEventListener('message', (event) => this.hearFrame(event), { signal: this.stopping.signal })
    this.show(this.view)
    this.start().catch((failure) =>
      this.show({ phase: 'error', message: refusalText(failure) || translate('aiWorkspace.unreachable') }),
    )
  }

  stop(): void {
    this.stopping.abort()
    this.channel?.close()
    if (this.grant) closeAiWorkspaceSession(this.grant)
  }

  markUiReady(): void {
    this.change({ uiReady: true })
    if (this.channel) this.announceP2pState()
  }

  private async start(): Promise<void> {
    const { computerId, agentId, canControl, threadId } = this.options
    const { signal } = this.stopping
    const registering = registerP2PServiceWorker()
    const { enabled, t3codeAvailable, access } = await extendedApi.t3codeStatus(computerId, agentId)
    if (!enabled || !t3codeAvailable) {
      const message = enabled ? translate('aiWorkspace.notInstalled') : translate('aiWorkspace.switchedOff')
      this.show({ phase: 'unavailable', message })
      return
    }
    if (signal.aborted) return

    const mode = canControl && access !== 'view' ? 'control' : 'view'
    const grant = await extendedApi.t3codeSession(computerId, { mode, threadId: threadId || undefined }, agentId)
    this.grant = grant
    if (signal.aborted) closeAiWorkspaceSession(grant)
    if (!grant.uiUrl) throw new Error(translate('aiWorkspace.noAddress'))
    const worker = await registering
    const address = /^https?:\/\//.test(grant.uiUrl) ? grant.uiUrl : SERVER_ORIGIN + grant.uiUrl
    // A frame runs a "javascript:" address as this page.
    if (!/^(https?:\/)?\//.test(address)) throw new Error(translate('aiWorkspace.unreachable'))
    this.show({ phase: 'ready', address, mode, uiReady: false, direct: null })

    const channel = await openAiWorkspaceDirectChannel({ computerId, agentId, grant, signal })
    if (signal.aborted) channel?.close()
    if (!channel?.isOpen()) return
    const setChannel = (open: P2PHttpChannel | null) => {
      this.channel = open
      this.change({ direct: open && { rttMs: open.rttMs } })
      this.announceP2pState()
    }
    if (worker) this.bridgeServiceWorker(worker, grant.sessionId, channel)
    channel.onClose(() => setChannel(null))
    setChannel(channel)
  }

  private bridgeServiceWorker(worker: ServiceWorker, sessionId: string, channel: P2PHttpChannel): void {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = ({ data }) => {
      if (data?.type === 'sw_p2p_http')
        void this.forward(data, (answer, transfer = []) => port1.postMessage(answer, transfer))
    }
    worker.postMessage({ type: 'register_p2p', sessionId }, [port2])
    channel.onClose(() => {
      port1.close()
      worker.postMessage({ type: 'unregister_p2p', sessionId })
    })
  }

  private hearFrame({ origin, source, data }: MessageEvent): void {
    if (![location.origin, SERVER_ORIGIN].includes(origin) || !source || source !== this.options.frameWindow()) return
    const message = fieldsOf(data)
    if (message.type === 'kovra_t3_location') this.options.onThread(trimmedOrNull(message.threadId))
    else if (message.type === 'kovra_t3_ui_ready') this.markUiReady()
    else if (message.type === 'kovra_t3_p2p_http') void this.forward(message, this.postToFrame)
  }

  /** Frame and worker ask alike; the answer's type is the request's with "_res". */
  private async forward(request: UnknownRecord, post: Post): Promise<void> {
    const { type, reqId, method, path, headers, body, trackProgress } = request
    if (!isString(reqId)) return
    const report = (loaded: number, total: number) => post({ type: `${type}_progress`, reqId, loaded, total })
    const answer = await this.channel
      ?.requestHttp({
        method: stringOrNull(method) ?? 'GET',
        path: stringOrNull(path) ?? '/',
        headers: fieldsOf(headers),
        body,
        onUploadProgress: trackProgress === true && type === 'kovra_t3_p2p_http' ? report : undefined,
      })
      .catch(() => undefined)
    post({ type: `${type}_res`, reqId, ok: answer !== undefined, ...answer }, answer && [answer.body])
  }

  private announceP2pState(): void {
    this.postToFrame({ type: 'kovra_t3_p2p_state', active: this.channel !== null, sessionId: this.grant?.sessionId })
  }

  private readonly postToFrame: Post = (message, transfer) => {
    if (!this.stopping.signal.aborted)
      this.options.frameWindow()?.postMessage(message, SERVER_ORIGIN || location.origin, transfer)
  }

  private change(fields: Partial<Extract<WorkspaceView, { phase: 'ready' }>>): void {
    if (this.view.phase === 'ready') this.show({ ...this.view, ...fields })
  }

  private show(view: WorkspaceView): void {
    this.view = view
    if (!this.stopping.signal.aborted) this.options.onView(view)
  }
}
