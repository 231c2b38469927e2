import type { App } from '../app'

/**
 * `npm start` seeds them all, in this order. A test gets the base and names any other that it needs.
 *
 * - base: the cast, and a few healthy examples of each area in the first company
 * - harbor: the English company's computers and examples
 * - history: runs, usage and audit from 8 to 90 days ago
 * - crowd: many small companies, the long lists and the odd states
 */
export const LAYERS = ['base', 'harbor', 'history', 'crowd'] as const

export type Layer = (typeof LAYERS)[number]

/** What one feature adds to each layer. `last` always runs, after all that was asked for. */
export type Examples = Partial<Record<Layer | 'last', (app: App) => void>>

/** Layer by layer, and within a layer in the order given, so that examples can build on those of lower features. */
export function seed(app: App, sources: Examples[], wanted: readonly Layer[]): void {
  const layers = LAYERS.filter((layer) => layer === 'base' || wanted.includes(layer))
  for (const layer of [...layers, 'last' as const]) for (const examples of sources) examples[layer]?.(app)
}
