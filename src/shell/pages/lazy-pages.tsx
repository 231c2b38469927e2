// Every page of both shells. Its code is fetched when it is first drawn, and then kept.
import type { ComponentType, ReactNode } from 'react'
import { lazyPiece } from '@/core/lazy-piece'
import type { NavPage } from '@/core/navigation/pages'
import { hasSlot, Slot, type SlotName } from '@/core/registry'
import type { Slots } from '@/core/slots'
import { EmbeddedPageFrame } from '@/ui/embedded-page-frame'
import { PageFallback } from './page-fallback'
import { PagePlaceholder } from './page-placeholder'

export const lazyPage = <Props extends object>(load: () => Promise<ComponentType<Props>>) =>
  lazyPiece(load, { standIn: () => <PageFallback /> })

/** A page that its feature provides in its `slots.ts`. Without one, the placeholder names `page`. */
function slotPage<Name extends SlotName>(
  name: Name,
  page: NavPage,
  look: { embedded?: boolean; fallback?: ReactNode } = {},
) {
  const { embedded, fallback = <PageFallback /> } = look
  return function SlotPage(props: Slots[Name]) {
    if (!hasSlot(name)) return <PagePlaceholder page={page} />
    const content = <Slot whole name={name} props={props} fallback={fallback} />
    return embedded ? <EmbeddedPageFrame>{content}</EmbeddedPageFrame> : content
  }
}

export const DashboardPage = lazyPage(async () => (await import('../dashboard/dashboard-page')).DashboardPage)
export const ChatPage = lazyPage(async () => (await import('@/messaging/page/chat-page')).ChatPage)
export const MeView = lazyPage(async () => (await import('../me/me-view')).MeView)
export const WhispersView = lazyPage(async () => (await import('@/messaging/whispers/whispers-view')).WhispersView)

export const TodoPage = slotPage('TodoPage', { name: 'todo' })
export const WorkPage = slotPage('WorkPage', { name: 'work' })
export const WorkItemPage = slotPage('WorkItemPage', { name: 'workItem' })
export const ApprovalsPage = slotPage('ApprovalsPage', { name: 'approvals' })
export const BudgetsPage = slotPage('BudgetsPage', { name: 'budgets' })
export const ProjectsPage = slotPage('ProjectsPage', { name: 'projects' })
export const ProjectDetailPage = slotPage('ProjectDetailPage', { name: 'project' })
export const RequirementsPage = slotPage('RequirementsPage', { name: 'requirements' })
export const EmployeesPage = slotPage('EmployeesPage', { name: 'employees' })
export const EmployeeDetailPage = slotPage('EmployeeDetailPage', { name: 'employee' })
export const KnowledgePage = slotPage('KnowledgePage', { name: 'knowledge' })
export const AssetsPage = slotPage('AssetsPage', { name: 'assets' })
export const AdminPage = slotPage('AdminPage', { name: 'admin' })
export const MobileCalendar = slotPage('MobileCalendar', { name: 'calendar' })
export const MobileLibrary = slotPage('MobileLibrary', { name: 'documents' })

const embedded = true
export const CalendarView = slotPage('CalendarView', { name: 'calendar' }, { embedded })
export const DocumentsView = slotPage('DocumentsView', { name: 'documents' }, { embedded })
export const ConveneView = slotPage('ConveneView', { name: 'mirvox', view: 'convene' }, { embedded })
export const ShippingView = slotPage('ShippingView', { name: 'mirvox', view: 'shipping' }, { embedded, fallback: null })
export const ObservabilityView = slotPage('ObservabilityView', { name: 'mirvox', view: 'observability' }, { embedded })
