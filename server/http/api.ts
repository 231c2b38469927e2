import { type Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { identify } from '../account/sessions'
import type { App } from '../app'
import { hashOf } from '../ids'
import { Body } from './body'
import { found, Refusal } from './refusal'
import type { OpenCall, Route } from './route'

/** Room for the largest upload as base64. */
export const limitBody = bodyLimit({
  maxSize: 36 * 2 ** 20,
  onError: () => {
    throw new Refusal(413, 'The request is too large')
  },
})

async function toCall(app: App, { req }: Context): Promise<OpenCall> {
  const bytes = Buffer.from(await req.arrayBuffer())
  const token = req.header('authorization')?.match(/^Bearer (.+)$/)?.[1]
  let body: Body | undefined
  return {
    ...app,
    identity: token ? identify(app, hashOf(token)) : undefined,
    bytes,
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

export function createApi(app: App, routes: Route[]): Hono {
  const api = new Hono().use(limitBody)
  for (const { address, handle } of routes) {
    const [method = '', path = ''] = address.split(' ')
    api.on(method, path, async (context) => {
      const call = await toCall(app, context)
      const answer = app.store.write(() => handle(call))
      return answer instanceof Response ? answer : context.json(answer ?? {}, 200, { 'cache-control': 'no-store' })
    })
  }
  return api.all('*', () => found<Response>(null, 'Operation'))
}
