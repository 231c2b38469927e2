import type { Feature } from '../feature'
import { showsPicture } from '../files/uploads'
import { documentRoutes, documentsOf } from './documents'
import { examples } from './examples'
import { settingsRoutes } from './settings'
import { syncHooks } from './sync'

export const documents: Feature = {
  routes: [...documentRoutes, ...settingsRoutes],
  hooks: [
    ...syncHooks,
    showsPicture.with((call, key) => documentsOf(call).some(({ fileKeys }) => fileKeys?.includes(key))),
  ],
  examples,
}
