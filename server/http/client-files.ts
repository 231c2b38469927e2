import { readFile, stat } from 'node:fs/promises'
import { extname, join, resolve, sep } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import type { Context } from 'hono'
import { getMimeType } from 'hono/utils/mime'
import { contentPolicy, inlineScriptsOf } from './content-policy'

const COMPRESSIBLE = /^text\/|json|javascript|svg/

function decode(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    return '/'
  }
}

/** A missing script must be a 404: as a page it would fail with a message that names no cause. */
const isPageAddress = (path: string) => !extname(path) || /^\/(login|invite|admin)\//.test(path)

/** Serves the built client, and its page for every address that isn't a file. */
export function clientFiles(directory: string): (context: Context) => Promise<Response> {
  const root = resolve(directory)
  const zipped = new Map<string, { tag: string; bytes: Promise<Buffer> }>()

  async function find(path: string) {
    const file = join(root, path)
    const stats = file.startsWith(root + sep) ? await stat(file).catch(() => undefined) : undefined
    return stats?.isFile() ? { file, tag: `W/"${stats.size}-${stats.mtimeMs}"` } : undefined
  }

  function zip(file: string, tag: string): Promise<Buffer> {
    const known = zipped.get(file)
    if (known?.tag === tag) return known.bytes
    const bytes = readFile(file).then((plain) => promisify(gzip)(plain))
    zipped.set(file, { tag, bytes })
    return bytes
  }

  return async (context) => {
    const path = decode(new URL(context.req.url).pathname)
    const match = (await find(path)) ?? (isPageAddress(path) ? await find('index.html') : undefined)
    if (!match) return context.text('Not found', 404)
    const { file, tag } = match
    const type = getMimeType(file) ?? 'application/octet-stream'
    const hashed = file.startsWith(join(root, 'assets', sep))
    const headers = {
      'content-type': type,
      'cache-control': hashed ? 'public, max-age=31536000, immutable' : 'no-cache',
      'x-content-type-options': 'nosniff',
      etag: tag,
      vary: 'accept-encoding',
      ...(type.startsWith('text/html') && {
        'content-security-policy': contentPolicy(inlineScriptsOf(await readFile(file, 'utf8'))),
      }),
    }
    if (context.req.header('if-none-match') === tag) return context.body(null, 304, headers)
    if (!COMPRESSIBLE.test(type) || !context.req.header('accept-encoding')?.includes('gzip')) {
      return context.body(new Uint8Array(await readFile(file)), 200, headers)
    }
    return context.body(new Uint8Array(await zip(file, tag)), 200, { ...headers, 'content-encoding': 'gzip' })
  }
}
