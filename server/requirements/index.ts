import type { Feature } from '../feature'
import { sceneKinds } from '../live/scenes'
import { writeDraft } from './drafts'
import { examples } from './examples'
import { interviewRoutes } from './interview-routes'
import { scenes } from './interviews'
import { materialRoutes } from './material-routes'
import { extract, transcribe } from './materials'
import { requirementRoutes } from './routes'

export const requirements: Feature = {
  routes: [...requirementRoutes, ...materialRoutes, ...interviewRoutes],
  jobs: [transcribe, extract, writeDraft],
  hooks: scenes.map((kind) => sceneKinds.with(kind)),
  examples,
}
