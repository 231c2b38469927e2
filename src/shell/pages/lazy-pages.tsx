// Every page of both shells. Its code is fetched when it is first drawn, and then kept.
import type { ComponentType, ReactNode } from 'react'
import { lazyPiece } from '@/core/lazy-piece'
import type { NavKey } from '@/core/navigation/pages'
import { preloadSlot, Slot, type SlotName } from '@/core/registry'
import type { Slots } from '@/core/slots'
import { Card } from '@/ui/card'
import { EmbeddedPageFrame } from '@/ui/embedded-page-frame'
import { Skeleton } from '@/ui/states'
import './pages.css'

const PageFallback = () => (
  <div className="kv-view kv-page-fallback">
    <Card>
      <Skeleton rows={3} height={120} />
    </Card>
  </div>
)

export const lazyPage = <Props extends object>(load: () => Promise<ComponentType<Props>>) =>
  lazyPiece(load, { standIn: () => <PageFallback /> })

/** A page that its feature provides in its `slots.ts`. */
function slotPage<Name extends SlotName>(name: Name, look: { embedded?: boolean; fallback?: ReactNode } = {}) {
  const { embedded, fallback = <PageFallback /> } = look
  function SlotPage(props: Slots[Name]) {
    const content = <Slot whole name={name} props={props} fallback={fallback} />
    return embedded ? <EmbeddedPageFrame>{content}</EmbeddedPageFrame> : content
  }
  SlotPage.preload = () => preloadSlot(name)
  return SlotPage
}

export const DashboardPage = lazyPage(async () => (await import('../dashboard/dashboard-page')).DashboardPage)
export const ChatPage = lazyPage(async () => (await import('@/messaging/page/chat-page')).ChatPage)
export const MeView = lazyPage(async () => (await import('../me/me-view')).MeView)
export const WhispersView = lazyPage(async () => (await import('@/messaging/whispers/whispers-view')).WhispersView)

export const TodoPage = slotPage('TodoPage')
export const WorkPage = slotPage('WorkPage')
export const WorkItemPage = slotPage('WorkItemPage')
export const ApprovalsPage = slotPage('ApprovalsPage')
export const BudgetsPage = slotPage('BudgetsPage')
export const ProjectsPage = slotPage('ProjectsPage')
export const ProjectDetailPage = slotPage('ProjectDetailPage')
export const RequirementsPage = slotPage('RequirementsPage')
export const EmployeesPage = slotPage('EmployeesPage')
export const EmployeeDetailPage = slotPage('EmployeeDetailPage')
export const KnowledgePage = slotPage('KnowledgePage')
export const AssetsPage = slotPage('AssetsPage')
export const AdminPage = slotPage('AdminPage')
export const MobileCalendar = slotPage('MobileCalendar')
export const MobileLibrary = slotPage('MobileLibrary')

const embedded = true
export const CalendarView = slotPage('CalendarView', { embedded })
export const DocumentsView = slotPage('DocumentsView', { embedded })
export const ConveneView = slotPage('ConveneView', { embedded })
export const ShippingView = slotPage('ShippingView', { embedded, fallback: null })
export const ObservabilityView = slotPage('ObservabilityView', { embedded })

const ENTRIES: Record<NavKey, { preload(): void }> = {
  dashboard: DashboardPage,
  todo: TodoPage,
  work: WorkPage,
  approvals: ApprovalsPage,
  budgets: BudgetsPage,
  projects: ProjectsPage,
  requirements: RequirementsPage,
  chat: ChatPage,
  employees: EmployeesPage,
  knowledge: KnowledgePage,
  assets: AssetsPage,
  calendar: CalendarView,
  documents: DocumentsView,
  admin: AdminPage,
}

/** Between pointing at an entry and pressing it there is time enough to fetch its page. */
export const preloadPage = (key: NavKey): void => ENTRIES[key].preload()
