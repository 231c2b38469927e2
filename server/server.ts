import { once } from 'node:events'
import { createServer, type IncomingMessage, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getRequestListener } from '@hono/node-server'
import { type App, createApp, type Settings } from './app'
import type { Feature } from './feature'
import { features as ourFeatures } from './features'
import { newSecret } from './ids'
import { resumeJobs } from './jobs'
import { refuseUpgrade, socketGate } from './realtime/gate'
import { LAYERS, type Layer, seed } from './seed/layers'
import { exampleCompanies } from './seed/seed'
import { createSite, isServerAddress, namesThisMachine } from './site'
import { prepareDataFolder } from './store/data-folder'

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

interface RunningServer {
  url: string
  port: number
  app: App
  close(): Promise<void>
}

type Setup = Required<Pick<ServerOptions, 'features' | 'layers'>> & ServerOptions & Settings

function serve(server: Server, app: App, { clientDir, relay, features }: Setup, client?: RequestListener): void {
  const routes = features.flatMap((feature) => feature.routes ?? [])
  const socketRoutes = features.flatMap((feature) => feature.socketRoutes ?? [])
  const site = createSite(app, routes, clientDir)
  const gate = socketGate(app, socketRoutes)
  const own = getRequestListener(
    (request, { incoming }) => (relay ? relay(request, site.fetch, incoming as IncomingMessage) : site.fetch(request)),
    // Tests share the process, and need the real Request and Response.
    { overrideGlobalObjects: false },
  )
  server.on('request', (request, response) => {
    if (!namesThisMachine(request.headers.host))
      response.writeHead(403).end('This server answers only as 127.0.0.1 or localhost')
    else if (client && !isServerAddress(request.url ?? '')) client(request, response)
    else own(request, response)
  })
  server.prependListener('upgrade', (request, socket, head) => {
    if (!namesThisMachine(request.headers.host)) refuseUpgrade(socket, '403 Forbidden')
    else if (!client || isServerAddress(request.url ?? '')) gate(request, socket, head)
  })
}

function begin(app: App, { features, layers }: Setup): void {
  app.store.start(() => {
    if (app.db.users.all().length > 0) for (const { repair } of features) repair?.(app.db)
    else seed(app, [exampleCompanies, ...features.flatMap(({ examples }) => examples ?? [])], layers)
  })
  resumeJobs(app)
  for (const { start } of features) {
    try {
      start?.(app)
    } catch (error) {
      // On a full disk nothing can be settled, but everything read.
      app.reportFault(error)
    }
  }
}

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const setup: Setup = {
    features: ourFeatures,
    layers: LAYERS,
    log: () => {},
    pace: 1,
    xDesktop: true,
    ...options,
    outboxKey: options.outboxKey || newSecret(),
  }
  const server = createServer({ keepAliveTimeout: 60_000 })
  const client = await options.mountClient?.(server)
  // The port first: a second start on the same one must fail before it touches the first one's data.
  await once(server.listen(options.port, '127.0.0.1'), 'listening')
  const { port } = server.address() as AddressInfo

  try {
    prepareDataFolder(setup.dataDir, setup.log)
    const app = createApp(setup, `http://127.0.0.1:${port}`, setup.features)
    serve(server, app, setup, client)
    begin(app, setup)
    return { url: app.url, port, app, close: () => close(server, app, setup) }
  } catch (error) {
    server.close()
    throw error
  }
}

async function close(server: Server, app: App, { features }: Setup): Promise<void> {
  app.timers.stop()
  const closed = new Promise((resolve) => server.close(resolve))
  for (const socket of app.hub.sockets.keys()) socket.terminate()
  server.closeAllConnections()
  await Promise.all([closed, ...features.map(({ stop }) => stop?.(app))])
  app.store.close()
}
