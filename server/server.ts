import { once } from 'node:events'
import { mkdirSync } from 'node:fs'
import { createServer, type IncomingMessage, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getRequestListener } from '@hono/node-server'
import { type App, createApp, type Settings } from './app'
import { createSite, isServerAddress } from './http/site'
import { socketGate } from './realtime/sockets'
import { startSchedule } from './schedule'
import { seed } from './seed/seed'
import { repair } from './store/repair'

export type Answer = (request: Request) => Response | Promise<Response>

export interface ServerOptions extends Partial<Settings> {
  dataDir: string
  /** 0 takes a free one. */
  port: number
  /** The built client. */
  clientDir?: string
  /** Serves the client in place of `clientDir`, and may take the sockets that aren't ours. */
  mountClient?: (server: Server) => Promise<RequestListener>
  /** Stands between each request and its answer. */
  relay?: (request: Request, answer: Answer, incoming: IncomingMessage) => ReturnType<Answer>
}

export interface RunningServer {
  url: string
  port: number
  app: App
  close(): Promise<void>
}

function serve(server: Server, app: App, { clientDir, relay }: ServerOptions, client?: RequestListener): void {
  const site = createSite(app, clientDir)
  const gate = socketGate(app)
  const own = getRequestListener(
    (request, { incoming }) => (relay ? relay(request, site.fetch, incoming as IncomingMessage) : site.fetch(request)),
    // Tests share the process, and need the real Request and Response.
    { overrideGlobalObjects: false },
  )
  server.on('request', (request, response) => {
    const listener = client && !isServerAddress(request.url ?? '') ? client : own
    listener(request, response)
  })
  server.on('upgrade', (request, socket, head) => {
    if (!client || request.url?.startsWith('/ws')) gate(request, socket, head)
  })
}

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const { dataDir, log = () => {}, pace = 1, clientUnsupported, platformProvisioning } = options
  const server = createServer({ keepAliveTimeout: 60_000 })
  const client = await options.mountClient?.(server)
  // The port first: a second start on the same one must fail before it touches the first one's data.
  await once(server.listen(options.port, '127.0.0.1'), 'listening')
  const { port } = server.address() as AddressInfo

  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const app = createApp({ dataDir, log, pace, clientUnsupported, platformProvisioning }, `http://127.0.0.1:${port}`)
  app.store.start(() => (app.db.users.all().length > 0 ? repair(app.db) : seed(app)))
  startSchedule(app)
  serve(server, app, options, client)

  async function close(): Promise<void> {
    app.timers.stop()
    const closed = new Promise((resolve) => server.close(resolve))
    for (const { socket } of app.hub.connections) socket.terminate()
    server.closeAllConnections()
    await closed
    app.store.close()
  }

  return { url: app.url, port, app, close }
}
