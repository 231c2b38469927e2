import type { ReactNode } from 'react'
import type { NavPage, NavPageName } from '@/core/navigation/pages'
import type { AppView } from '@/core/stores/app'
import { EmbeddedPageFrame } from '@/ui/embedded-page-frame'
import { ObservabilityRoute, RequirementsRoute } from './guarded-routes'
import {
  AdminPage,
  ApprovalsPage,
  AssetsPage,
  BudgetsPage,
  CalendarView,
  ChatPage,
  ConveneView,
  DashboardPage,
  DocumentsView,
  EmployeeDetailPage,
  EmployeesPage,
  KnowledgePage,
  MeView,
  MobileCalendar,
  MobileLibrary,
  ProjectDetailPage,
  ProjectsPage,
  ShippingView,
  TodoPage,
  WhispersView,
  WorkItemPage,
  WorkPage,
} from './lazy-pages'
import { PagePlaceholder } from './page-placeholder'

type PageTable = Record<NavPageName, (page: NavPage) => ReactNode>

const VIEWS: Partial<Record<AppView, ReactNode>> = {
  me: (
    <EmbeddedPageFrame>
      <MeView />
    </EmbeddedPageFrame>
  ),
  whispers: <WhispersView />,
  convene: <ConveneView />,
  shipping: <ShippingView />,
  observability: <ObservabilityRoute />,
}

const PAGES: PageTable = {
  dashboard: () => <DashboardPage />,
  todo: () => <TodoPage />,
  work: ({ tab }) => <WorkPage tab={tab} />,
  workItem: ({ workItemId }) => <WorkItemPage key={workItemId} workItemId={workItemId} />,
  approvals: () => <ApprovalsPage />,
  budgets: () => <BudgetsPage />,
  projects: () => <ProjectsPage />,
  project: ({ projectId, tab }) => <ProjectDetailPage key={projectId} projectId={projectId} tab={tab} />,
  requirements: ({ requirementId }) => <RequirementsRoute requirementId={requirementId} />,
  chat: () => <ChatPage />,
  employees: () => <EmployeesPage />,
  employee: ({ agentId }) => <EmployeeDetailPage key={agentId} agentId={agentId} />,
  knowledge: ({ tab, itemId }) => <KnowledgePage key={`${tab}:${itemId}`} tab={tab} focusItemId={itemId} />,
  assets: ({ tab }) => <AssetsPage tab={tab} />,
  calendar: () => <CalendarView />,
  documents: () => <DocumentsView />,
  admin: ({ tab, channel, agentId }) => <AdminPage tab={tab} channel={channel} agentId={agentId} />,
  mirvox: ({ view }) => view && VIEWS[view],
}

/** The pages that have another form on a phone. */
const PHONE_PAGES: PageTable = {
  ...PAGES,
  work: ({ tab }) => <WorkPage tab={tab} mobile />,
  budgets: () => <BudgetsPage mobile />,
  admin: ({ tab }) => <AdminPage tab={tab} mobile />,
  calendar: () => <MobileCalendar />,
  documents: () => <MobileLibrary />,
}

export function PageSwitch({ page, mobile }: { page: NavPage; mobile?: boolean }) {
  return (mobile ? PHONE_PAGES : PAGES)[page.name]?.(page) ?? <PagePlaceholder page={page} />
}
