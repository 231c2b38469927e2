import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { type Identity, identify } from '../account/sessions'
import type { App } from '../app'
import { Body } from '../http/body'
import { Refusal } from '../http/refusal'
import { relayMention } from '../work/documents'
import type { Connection } from './hub'

const frameHandlers = new Map<unknown, (app: App, connection: Connection, frame: Body) => void>([
  ['presence', ({ presence }, connection, frame) => presence.report(connection, frame.flag('foreground'))],
  ['doc.mention.notify', (app, { userId }, frame) => relayMention(app, userId, frame)],
])

function hear(app: App, connection: Connection, text: string): void {
  try {
    const frame = Body.parse(text)
    frameHandlers.get(frame.fields.type)?.(app, connection, frame)
  } catch (error) {
    if (!(error instanceof Refusal)) app.reportFault(error)
  }
}

function welcome(app: App, socket: WebSocket, { user, session }: Identity): void {
  const connection = { socket, userId: user.id, sessionId: session.id }
  app.hub.connections.add(connection)
  socket.on('message', (data) => hear(app, connection, String(data)))
  socket.on('error', () => socket.terminate())
  socket.on('close', () => {
    app.hub.connections.delete(connection)
    app.presence.report(connection, false)
  })
  app.hub.send(connection, { type: 'hello' })
}

/** Takes the upgrades of "/ws?t=ticket". */
export function socketGate(app: App): (request: IncomingMessage, socket: Duplex, head: Buffer) => void {
  const server = new WebSocketServer({ noServer: true, maxPayload: 2 * 2 ** 20 })
  return (request, socket, head) => {
    const [path, query] = (request.url ?? '').split('?')
    const sessionId = path === '/ws' && app.hub.redeemTicket(new URLSearchParams(query).get('t') ?? '')
    const identity = sessionId && identify(app, sessionId)
    socket.on('error', () => socket.destroy())
    if (identity) server.handleUpgrade(request, socket, head, (upgraded) => welcome(app, upgraded, identity))
    else socket.end('HTTP/1.1 401 Unauthorized\r\nconnection: close\r\n\r\n', () => socket.destroy())
  }
}
