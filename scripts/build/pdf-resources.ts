import { cpSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { basename, dirname, join } from 'node:path'
import type { Plugin } from 'vite'

/** Serves what the PDF renderer fetches by name (character maps, fonts, decoders) at `/pdf/`, from its package. */
export function pdfResources(): Plugin {
  const root = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'))
  const FOLDERS = ['cmaps', 'standard_fonts', 'wasm', 'iccs']
  return {
    name: 'pdf-resources',
    configureServer(server) {
      server.middlewares.use('/pdf', async (request, response) => {
        const [, folder = '', name = ''] = request.url?.split('/') ?? []
        const file = FOLDERS.includes(folder) && (await readFile(join(root, folder, basename(name))).catch(() => null))
        response.writeHead(file ? 200 : 404).end(file || undefined)
      })
    },
    writeBundle({ dir = 'dist' }) {
      for (const folder of FOLDERS) cpSync(join(root, folder), join(dir, 'pdf', folder), { recursive: true })
    },
  }
}
