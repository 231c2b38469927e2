// The work computer's WebRTC peer.
//
// 1. A connection takes one plain channel, of the kind that its session was granted.
// 2. Every other channel shows a ticket of its own, for the same workplace, before it carries anything.
// 3. It listens on the loopback only.
import type { DataChannel, PeerConnection } from 'node-datachannel'
import { MUX_HANDSHAKE_TIMEOUT_MS, MUX_PREFIX, muxLabel } from '@/core/rules/computers/channels'
import { parseJsonRecord, stringOrEmpty } from '@/core/rules/values'
import type { App } from '../app'
import { invalid } from '../http/refusal'
import { inMemory } from '../memory'
import { SECOND } from '../time'
import { Link } from './link'
import { redeemTicket, type Session, serveLink } from './sessions'

const GATHERING_LIMIT_MS = SECOND
const CONNECT_LIMIT_MS = 30 * SECOND

/** The native library is loaded at first use, and belongs to the process: several servers may share it. */
let library: typeof import('node-datachannel') | undefined
const usingLibrary = new Set<App['store']>()

/** By the id of the session that negotiated each. */
const peers = inMemory(() => new Map<string, Peer>())

class Peer {
  private readonly links = new Set<Link>()
  private hasPlainChannel = false

  constructor(
    private readonly app: App,
    private readonly session: Session,
    readonly connection: PeerConnection,
  ) {
    connection.onDataChannel((channel) => this.accept(channel))
    connection.onStateChange((state) => ['disconnected', 'failed', 'closed'].includes(state) && this.close())
    app.timers.after(CONNECT_LIMIT_MS, () => this.hasPlainChannel || this.close())
  }

  /** The answer holds all candidates, since the browser takes its time limits from them. */
  async answer(offerSdp: string): Promise<string> {
    await new Promise<void>((resolve) => {
      this.connection.onGatheringStateChange((state) => state === 'complete' && resolve())
      this.app.timers.after(GATHERING_LIMIT_MS, resolve)
      this.connection.setRemoteDescription(offerSdp, 'offer')
    })
    return this.connection.localDescription()?.sdp ?? ''
  }

  close(): void {
    if (!peers(this.app).delete(this.session.id)) return
    for (const link of this.links) link.close()
    this.connection.close()
  }

  private accept(channel: DataChannel): void {
    const label = channel.getLabel()
    const link = Link.overChannel(this.app, channel)
    this.links.add(link)
    link.onClose(() => this.links.delete(link))
    if (label.startsWith(MUX_PREFIX)) this.askForTicket(link, label)
    else if (label !== this.session.service.kind || this.hasPlainChannel) link.close()
    else {
      this.hasPlainChannel = true
      serveLink(this.app, this.session, link)
    }
  }

  private askForTicket(link: Link, label: string): void {
    let admitted = false
    this.app.timers.after(MUX_HANDSHAKE_TIMEOUT_MS, () => admitted || link.close())
    link.onMessage = (message) => {
      const { type, kind, sessionId, ticket } = (typeof message === 'string' && parseJsonRecord(message)) || {}
      const session =
        type === 'kovra_mux_auth' && redeemTicket(this.app, stringOrEmpty(sessionId), stringOrEmpty(ticket))
      if (
        !session ||
        kind !== session.service.kind ||
        label !== muxLabel(session.service.kind, session.id) ||
        session.workplace.key !== this.session.workplace.key
      ) {
        link.sendJson({ type: 'kovra_mux_error', error: 'invalid ticket' })
        return link.close()
      }
      admitted = true
      link.onMessage = () => {}
      link.sendJson({ type: 'kovra_mux_ok' })
      serveLink(this.app, session, link)
    }
  }
}

export async function answerOffer(app: App, session: Session, offerSdp: string): Promise<string> {
  library ??= await import('node-datachannel')
  usingLibrary.add(app.store)
  const connection = new library.PeerConnection(session.id, { iceServers: [], bindAddress: '127.0.0.1' })
  const peer = new Peer(app, session, connection)
  peers(app).set(session.id, peer)
  return peer.answer(offerSdp).catch(() => {
    peer.close()
    throw invalid('The offer is not a session description')
  })
}

/** The browser reaches the peer's own candidates, so one that comes early or can't be used is no loss. */
export function addCandidate(app: App, session: Session, candidate: string, mid: string): void {
  try {
    peers(app).get(session.id)?.connection.addRemoteCandidate(candidate, mid)
  } catch {}
}

/** As a network failure would. */
export function closePeers(app: App): void {
  for (const peer of peers(app).values()) peer.close()
}

export function stopPeers(app: App): void {
  closePeers(app)
  // Its threads keep the process alive.
  if (usingLibrary.delete(app.store) && usingLibrary.size === 0) library?.cleanup()
}
