import { type Context, Hono } from 'hono'
import type { App } from '../app'
import { hashOf } from '../ids'
import { Body } from './body'
import { readBytes } from './bytes'
import { identify } from './identity'
import { Refusal } from './refusal'
import type { OpenCall, Route } from './route'

async function toCall(app: App, { req }: Context, streams = false): Promise<OpenCall> {
  const bytes = streams ? Buffer.alloc(0) : await readBytes(req.raw)
  const token = req.header('authorization')?.match(/^Bearer (.+)$/)?.[1]
  let body: Body | undefined
  return {
    ...app,
    identity: token ? identify(app, hashOf(token)) : undefined,
    bytes,
    request: req.raw,
    get body() {
      body ??= Body.parse(bytes.toString())
      return body
    },
    origin: new URL(req.url).origin,
    param: (name) => req.param(name) ?? '',
    query: (name) => req.query(name),
    header: (name) => req.header(name),
  }
}

/** The address with all its parameters alike. They sort last, so "/agents/:id" never hides "/agents/autonomy". */
const shapeOf = ({ address }: Route) => address.replace(/:\w+/g, '~')

function inOrder(routes: Route[]): Route[] {
  const byShape = new Map<string, Route>()
  for (const route of routes) {
    const first = byShape.get(shapeOf(route))
    if (first) throw new Error(`${route.address} would never be reached: ${first.address} takes its requests`)
    if (!/^[A-Z]+ (\/:?[\w.-]+)+$/.test(route.address))
      throw new Error(`${route.address} may hold only words and :parameters`)
    byShape.set(shapeOf(route), route)
  }
  return routes.toSorted((a, b) => (shapeOf(a) < shapeOf(b) ? -1 : 1))
}

export function createApi(app: App, routes: Route[]): Hono {
  const api = new Hono()
  for (const { address, handle, streams } of inOrder(routes)) {
    const [method = '', path = ''] = address.split(' ')
    api.on(method, path, async (context) => {
      const answer = await handle(await toCall(app, context, streams))
      if (answer instanceof Response) return answer
      return context.json(answer === undefined ? {} : answer, 200, { 'cache-control': 'no-store' })
    })
  }
  return api.all('*', () => {
    throw new Refusal(404, 'The local server does not have this operation')
  })
}
