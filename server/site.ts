import { type Context, Hono } from 'hono'
import type { App } from './app'
import { createFileSite } from './files/file-site'
import { createApi } from './http/api'
import { clientFiles } from './http/client-files'
import { forbidden, Refusal } from './http/refusal'
import type { Route } from './http/route'
import { hashOf } from './ids'

/** The addresses that the server answers itself; all others are the client's. */
export const isServerAddress = (path: string) => /^\/(api\/|files\/|(outbox|ws)(\?|$))/.test(path)

/** Listening on the loopback isn't enough: a foreign page can point its own name at it, and is then its own origin. */
export const namesThisMachine = (host = '') => /^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/i.test(host)

function showOutbox({ settings, outbox }: App, context: Context): Response {
  const { req } = context
  if (req.header('x-forwarded-for') ?? req.header('forwarded')) throw forbidden('The outbox is for this machine only')
  if (hashOf(req.query('key') ?? '') !== hashOf(settings.outboxKey)) {
    throw forbidden('The outbox needs its key: the start prints the whole address')
  }
  return context.json(outbox.newestFirst(), 200, { 'cache-control': 'no-store' })
}

export function createSite(app: App, routes: Route[], clientDir: string | undefined): Hono {
  const site = new Hono()
    .route('/api', createApi(app, routes))
    .route('/files', createFileSite(app))
    .get('/outbox', (context) => showOutbox(app, context))
    .onError((error, context) => {
      if (error instanceof Refusal) {
        const readsChinese = context.req.header('accept-language')?.startsWith('zh')
        return context.json({ error: readsChinese ? error.inChinese : error.message, code: error.code }, error.status)
      }
      app.reportFault(error)
      return context.json({ error: 'The server failed' }, 500)
    })
  return clientDir ? site.get('*', clientFiles(clientDir)) : site
}
