import { once } from 'node:events'
import { mkdirSync } from 'node:fs'
import { createServer, type IncomingMessage, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getRequestListener } from '@hono/node-server'
import { type App, createApp, type Settings } from './app'
import type { Feature } from './feature'
import { features as allFeatures } from './features'
import { resumeJobs } from './jobs'
import { socketGate } from './realtime/gate'
import { LAYERS, type Layer, seed } from './seed/layers'
import { exampleCompanies } from './seed/seed'
import { createSite, isServerAddress } from './site'

export type Answer = (request: Request) => Response | Promise<Response>

export interface ServerOptions extends Partial<Settings> {
  dataDir: string
  /** 0 takes a free one. */
  port: number
  /** The examples that an empty folder gets besides the base; all unless given. */
  layers?: readonly Layer[]
  /** All unless given. */
  features?: Feature[]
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

function serve(
  server: Server,
  app: App,
  { clientDir, relay, features = allFeatures }: ServerOptions,
  client?: RequestListener,
): void {
  const site = createSite(
    app,
    features.flatMap(({ routes = [] }) => routes),
    clientDir,
  )
  const gate = socketGate(
    app,
    features.flatMap(({ socketRoutes = [] }) => socketRoutes),
  )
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
    if (!client || isServerAddress(request.url ?? '')) gate(request, socket, head)
  })
}

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const {
    dataDir,
    log = () => {},
    pace = 1,
    clientUnsupported,
    platformProvisioning,
    layers = LAYERS,
    features = allFeatures,
  } = options
  const server = createServer({ keepAliveTimeout: 60_000 })
  const client = await options.mountClient?.(server)
  // The port first: a second start on the same one must fail before it touches the first one's data.
  await once(server.listen(options.port, '127.0.0.1'), 'listening')
  const { port } = server.address() as AddressInfo

  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const app = createApp(
    { dataDir, log, pace, clientUnsupported, platformProvisioning },
    `http://127.0.0.1:${port}`,
    features,
  )
  serve(server, app, options, client)
  app.store.start(() => {
    if (app.db.users.all().length > 0) for (const { repair } of features) repair?.(app.db)
    else seed(app, [exampleCompanies, ...features.flatMap(({ examples }) => examples ?? [])], layers)
  })
  resumeJobs(app)
  for (const { start } of features) start?.(app)

  async function close(): Promise<void> {
    app.timers.stop()
    const closed = new Promise((resolve) => server.close(resolve))
    for (const socket of app.hub.sockets.keys()) socket.terminate()
    server.closeAllConnections()
    await Promise.all([closed, ...features.map(({ stop }) => stop?.(app))])
    app.store.close()
  }

  return { url: app.url, port, app, close }
}
