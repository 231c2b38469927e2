import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import type { App } from '../app'
import { identify } from '../http/identity'
import type { Admission, SocketRoute } from './socket-route'

const INTERNAL_ERROR = 1011
const MAX_UNREAD_BYTES = 16 * 2 ** 20

export function refuseUpgrade(socket: Duplex, status: `${number} ${string}`): void {
  socket.on('error', () => socket.destroy())
  socket.end(`HTTP/1.1 ${status}\r\nconnection: close\r\n\r\n`, () => socket.destroy())
}

function admit(app: App, route: SocketRoute<never>, query: URLSearchParams): Admission<never> | undefined {
  const ticket = app.tickets.redeem(route, query.get('ticket') ?? query.get('t') ?? '')
  const identity = ticket && identify(app, ticket.sessionId)
  return identity && { ...identity, subject: ticket.subject as never }
}

/** A listener that throws would end the process, so it ends its socket instead. */
function contain(app: App, socket: WebSocket, task: () => void): void {
  try {
    task()
  } catch (error) {
    app.reportFault(error)
    socket.close(INTERNAL_ERROR)
  }
}

function watch(app: App, socket: WebSocket, sessionId: string | undefined): void {
  const emit = socket.emit.bind(socket)
  socket.emit = (...event) => {
    contain(app, socket, () => emit(...event))
    return true
  }
  const send = socket.send.bind(socket)
  // Whoever never reads would fill the memory. Once back, a client loads anew.
  socket.send = (message: Parameters<typeof send>[0]) =>
    socket.bufferedAmount > MAX_UNREAD_BYTES ? socket.terminate() : send(message)
  app.hub.sockets.set(socket, sessionId)
  socket.on('error', () => socket.terminate())
  socket.on('close', () => app.hub.sockets.delete(socket))
}

/** Takes an upgrade to the route of its path, if its ticket was issued for that route. */
export function socketGate(app: App, routes: SocketRoute<never>[]) {
  const gates = new Map<string, { route: SocketRoute<never>; server: WebSocketServer }>()
  for (const route of routes) {
    if (gates.has(route.path)) throw new Error(`Two socket routes have the path ${route.path}`)
    gates.set(route.path, {
      route,
      server: new WebSocketServer({ noServer: true, maxPayload: route.maxPayload ?? 2 * 2 ** 20 }),
    })
  }

  return (request: IncomingMessage, raw: Duplex, head: Buffer) => {
    const [path = '', search] = (request.url ?? '').split('?')
    const gate = gates.get(path)
    if (!gate) return refuseUpgrade(raw, '404 Not Found')
    const { route, server } = gate
    const query = new URLSearchParams(search)
    const admission = admit(app, route, query)
    if (!admission && !route.refusalCode) return refuseUpgrade(raw, '401 Unauthorized')
    server.handleUpgrade(request, raw, head, (socket) => {
      watch(app, socket, admission?.session.id)
      if (admission) contain(app, socket, () => route.open(app, socket, admission, query))
      else socket.close(route.refusalCode)
    })
  }
}
