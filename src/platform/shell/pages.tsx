// Which page a route shows. Each page's code loads when it is first opened.
import type { ComponentType } from 'react'
import { lazyPiece } from '@/core/lazy-piece'
import { OverviewPage } from '../overview/overview-page'
import { currentConsolePath } from '../routing/navigation'
import { type ConsolePage, parseConsoleRoute } from '../routing/route'
import type { PageProps } from './page-props'

const page = lazyPiece<PageProps>

const PAGES: Record<ConsolePage, ComponentType<PageProps> & { preload?(): void }> = {
  overview: OverviewPage,
  companies: page(async () => (await import('../companies/companies-page')).CompaniesPage),
  users: page(async () => (await import('../users/users-page')).UsersPage),
  audit: page(async () => (await import('../audit/audit-log')).AuditPage),
  observability: page(async () => (await import('../observability/llm-observability-view')).LlmObservabilityView),
  employees: page(async () => (await import('../directories/employees-directory')).EmployeesDirectory),
  computers: page(async () => (await import('../directories/computers-directory')).ComputersDirectory),
  connections: page(async () => (await import('../directories/connections-directory')).ConnectionsDirectory),
  blueprints: page(async () => (await import('../templates/blueprints-page')).BlueprintsPage),
  'skill-packs': page(async () => (await import('../skill-packs/skill-packs-page')).SkillPacksPage),
  voices: page(async () => (await import('../voices/voices-page')).VoicesPage),
  requirements: page(async () => (await import('../requirements/requirements-review-page')).RequirementsReviewPage),
  decomposition: page(
    async () => (await import('../requirements/decomposition/decomposition-editor')).DecompositionEditor,
  ),
  programs: page(async () => (await import('../programs/programs-page')).ProgramsSection),
  components: page(async () => (await import('../components/components-page')).ComponentsPage),
  component: page(async () => (await import('../components/component-page')).ComponentPage),
  'remote-mcp': page(async () => (await import('../remote-mcp/remote-mcp-page')).RemoteMcpPage),
  company: page(async () => (await import('../company/company-page')).CompanyPage),
}

/** Fetches a page's code before it is drawn: that of the address, unless another is named. */
export function preloadPage({ page } = parseConsoleRoute(currentConsolePath())): void {
  PAGES[page].preload?.()
}

export function PageSwitch(props: PageProps) {
  const { page, id } = props.route
  const Page = PAGES[page]
  // Nothing of one company, component or decomposition may stay for the next. A template opens over its list.
  return <Page key={page === 'blueprints' ? page : `${page}/${id}`} {...props} />
}
