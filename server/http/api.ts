import { type Context, Hono } from 'hono'
import { identify } from '../account/sessions'
import type { App } from '../app'
import { hashOf } from '../ids'
import { Body } from './body'
import { readBytes } from './bytes'
import { Refusal } from './refusal'
import type { OpenCall, Route } from './route'

async function toCall(app: App, { req }: Context): Promise<OpenCall> {
  const bytes = await readBytes(req.raw)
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
  const api = new Hono()
  for (const { address, handle } of routes) {
    const [method = '', path = ''] = address.split(' ')
    api.on(method, path, async (context) => {
      const call = await toCall(app, context)
      const answer = app.store.write(() => handle(call))
      return answer instanceof Response ? answer : context.json(answer ?? {}, 200, { 'cache-control': 'no-store' })
    })
  }
  return api.all('*', () => {
    throw new Refusal(404, 'The local server does not have this operation')
  })
}
