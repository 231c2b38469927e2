import { type Context, Hono } from 'hono'
import type { App } from '../app'
import { bytesOf } from '../http/bytes'
import { forbidden, found, invalid } from '../http/refusal'
import { isShownInline, mediaType } from './attachments'
import type { FileRecord } from './records'

function signedFile({ db, vault }: App, { req }: Context, method: 'GET' | 'PUT'): FileRecord {
  const key = req.param('key') ?? ''
  if (!vault.allows(method, key, req.query())) throw forbidden('This address is not valid, or has ended')
  return found(db.files.get(key), 'File')
}

function headersOf(file: FileRecord, download: boolean): Record<string, string> {
  const inline = isShownInline(file.mime)
  const name = encodeURIComponent(file.name).replace(/['()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`)
  return {
    // On the client's own origin, a file served as a page or a script would run as the client.
    'content-type': /html|xml$|script/.test(file.mime) ? 'application/octet-stream' : file.mime,
    'content-disposition': `${inline && !download ? 'inline' : 'attachment'}; filename*=UTF-8''${name}`,
    'x-content-type-options': 'nosniff',
    'cache-control': 'private, max-age=86400',
    'accept-ranges': 'bytes',
  }
}

function rangeOf(header: string | undefined, size: number): [first: number, last: number] | undefined {
  const [, from, to] = header?.match(/^bytes=(\d*)-(\d*)$/) ?? []
  if (from) return [Number(from), Math.min(to ? Number(to) : size, size - 1)]
  return to ? [Math.max(0, size - Number(to)), size - 1] : undefined
}

export const createFileSite = (app: App) =>
  new Hono()
    .get('/:key', async (context) => {
      const file = signedFile(app, context, 'GET')
      const { size, part } = found(file.stored && (await app.vault.open(file)), 'File')
      const headers = headersOf(file, context.req.query('download') === '1')
      const range = rangeOf(context.req.header('range'), size)
      if (!range) return context.body(part(0, size - 1), 200, { ...headers, 'content-length': `${size}` })
      const [first, last] = range
      if (first > last) return context.body(null, 416, { 'content-range': `bytes */${size}` })
      return context.body(part(first, last), 206, { ...headers, 'content-range': `bytes ${first}-${last}/${size}` })
    })
    .put('/:key', async (context) => {
      const file = signedFile(app, context, 'PUT')
      if (mediaType(context.req.header('content-type')) !== file.mime) throw invalid('This is not the announced type')
      await app.vault.receive(file, bytesOf(context.req.raw), () => {
        // A repeated upload is answered, but can't swap the bytes under a message that others have seen.
        const isFirst = app.db.files.get(file.id)?.stored === false
        if (isFirst) app.db.files.update(file, { stored: true })
        return isFirst
      })
      return context.json({})
    })
