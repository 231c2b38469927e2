import type { Feature } from '../feature'
import { showsPicture } from '../files/uploads'
import { documentRoutes, documentsOf } from './documents'
import { examples } from './examples'
import { tables } from './records'
import { settingsRoutes } from './settings'
import { syncHooks } from './sync'

export const documents: Feature = {
  tables,
  routes: [...documentRoutes, ...settingsRoutes],
  hooks: [
    ...syncHooks,
    showsPicture.with((call, key) => documentsOf(call).some(({ fileKeys }) => fileKeys?.includes(key))),
  ],
  examples,
}
