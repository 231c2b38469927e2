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

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const {
    port: wantedPort,
    clientDir,
    mountClient,
    relay = (request, answer) => answer(request),
    ...settings
  } = options
  const server = createServer({ keepAliveTimeout: 60_000 })
  const client = await mountClient?.(server)
  // The port first: a second start on the same one must fail before it touches the first one's data.
  await once(server.listen(wantedPort, '127.0.0.1'), 'listening')
  const { port } = server.address() as AddressInfo

  mkdirSync(settings.dataDir, { recursive: true, mode: 0o700 })
  const app = createApp(
    { ...settings, log: settings.log ?? (() => {}), pace: settings.pace ?? 1 },
    `http://127.0.0.1:${port}`,
  )
  app.store.start(() => seed(app))
  startSchedule(app)

  const site = createSite(app, clientDir)
  const listener = getRequestListener(
    (request, { incoming }) => relay(request, site.fetch, incoming as IncomingMessage),
    {
      overrideGlobalObjects: false,
    },
  )
  const gate = socketGate(app)
  server.on('request', (request, response) =>
    (client && !isServerAddress(request.url ?? '') ? client : listener)(request, response),
  )
  server.on('upgrade', (request, socket, head) => {
    if (!client || request.url?.startsWith('/ws')) gate(request, socket, head)
  })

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
