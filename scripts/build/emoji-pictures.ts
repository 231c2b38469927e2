import { copyFileSync, mkdirSync, readdirSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Plugin } from 'vite'

/** Serves the emoji set from our own origin, at `/emoji/<code points>.svg`, straight from its package. */
export function emojiPictures(): Plugin {
  const folder = dirname(createRequire(import.meta.url).resolve('@twemoji/svg/package.json'))
  const PICTURE = /^[0-9a-f-]+\.svg$/
  return {
    name: 'emoji-pictures',
    configureServer(server) {
      server.middlewares.use('/emoji', async (request, response) => {
        const name = request.url?.slice(1) ?? ''
        const picture = PICTURE.test(name) && (await readFile(join(folder, name)).catch(() => null))
        if (picture) response.writeHead(200, { 'content-type': 'image/svg+xml' }).end(picture)
        else response.writeHead(404).end()
      })
    },
    // Copied, not emitted: the bundler would hash and report each of 3,700 files.
    writeBundle({ dir = 'dist' }) {
      mkdirSync(join(dir, 'emoji'), { recursive: true })
      for (const name of readdirSync(folder)) {
        if (PICTURE.test(name)) copyFileSync(join(folder, name), join(dir, 'emoji', name))
      }
    },
  }
}
