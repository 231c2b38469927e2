import { derivesFlags } from '../company/flags'
import type { Feature } from '../feature'
import { bindingRoutes } from './bindings'
import { exampleAppRoute } from './example-app'
import { examples } from './examples'
import { knowledgeFlag, platformKnowledgeRoutes } from './platform-knowledge'
import { remoteMcpRoutes } from './remote-mcp'
import { setupRoutes } from './setup'

/** The operators' side of connections. */
export const connectors: Feature = {
  routes: [...setupRoutes, ...bindingRoutes, ...platformKnowledgeRoutes, ...remoteMcpRoutes, exampleAppRoute],
  hooks: [derivesFlags.with(knowledgeFlag)],
  examples,
}
