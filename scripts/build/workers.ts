import { createRequire } from 'node:module'
import type { Plugin } from 'vite'

/** The markdown parser's build for browsers decodes entities with an element, and a worker has no document. */
export function workersWithoutDocument(): Plugin {
  const name = 'decode-named-character-reference'
  const withTable = createRequire(import.meta.url).resolve(name)
  const inWorkers: Plugin = { name, enforce: 'pre', resolveId: (id) => (id === name ? withTable : null) }
  return {
    name: 'workers-without-document',
    // In development the page and its workers share their modules.
    config: (_, { command }) =>
      command === 'serve'
        ? { resolve: { alias: { [name]: withTable } } }
        : { worker: { format: 'es', plugins: () => [inWorkers] } },
  }
}
