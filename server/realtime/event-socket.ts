import type { App } from '../app'
import { Hook } from '../hooks'
import { Body } from '../http/body'
import { Refusal } from '../http/refusal'
import type { Connection } from './hub'
import type { SocketRoute } from './socket-route'

/** What a client may send on its socket, by the frame's type. A handler runs outside any write. */
export const frameHandlers = new Hook<{ type: string; handle(app: App, connection: Connection, frame: Body): void }>()

export const onDisconnect = new Hook<(app: App, connection: Connection) => void>()

function hear(app: App, connection: Connection, text: string): void {
  try {
    const frame = Body.parse(text)
    for (const { type, handle } of frameHandlers.of(app)) if (type === frame.fields.type) handle(app, connection, frame)
  } catch (error) {
    if (!(error instanceof Refusal)) app.reportFault(error)
  }
}

/** The one socket on which a client hears all events. */
export const eventSocket: SocketRoute<string | undefined> = {
  path: '/ws',
  open(app, socket, { user, session, subject: companyId }) {
    const connection = { socket, userId: user.id, sessionId: session.id, companyId }
    app.hub.connections.add(connection)
    socket.on('message', (data) => hear(app, connection, String(data)))
    socket.on('close', () => {
      app.hub.connections.delete(connection)
      onDisconnect.run(app, connection)
    })
    app.hub.send(connection, { type: 'hello' })
  },
}
