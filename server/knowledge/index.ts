import { onDocumentDeleted } from '../documents/documents'
import type { Feature } from '../feature'
import { showsPicture } from '../files/uploads'
import { todoSources } from '../inbox/todo'
import { consentRoutes } from './consents'
import { documentRoutes, releaseVersions, showsPictureInKnowledge } from './documents'
import { examples } from './examples'
import { extractionRoutes } from './extraction'
import { itemRoutes, reviewTodos } from './items'
import { reviewCardRoutes } from './review-cards'

export const knowledge: Feature = {
  routes: [...documentRoutes, ...itemRoutes, ...extractionRoutes, ...reviewCardRoutes, ...consentRoutes],
  hooks: [
    todoSources.with(reviewTodos),
    onDocumentDeleted.with(releaseVersions),
    showsPicture.with(showsPictureInKnowledge),
  ],
  examples,
}
