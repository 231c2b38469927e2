// On a phone a page is either part of a tab, or slides in over whatever tab is open.
import { useLayoutEffect } from 'react'
import { isMobileNow } from '@/core/device/window-size'
import { installNavViewMapper, type Navigation, type NavViewMapper, useKovraNav } from '@/core/navigation/nav'
import { DASHBOARD_PAGE, type NavPage, type NavPageName, pageForView, viewForPage } from '@/core/navigation/pages'
import { useSession } from '@/core/session/session'
import { type AppView, useApp } from '@/core/stores/app'
import { useDocuments } from '@/core/stores/documents'

const MOBILE_OVERLAY_PAGES: NavPageName[] = ['approvals', 'budgets', 'employee', 'calendar', 'documents', 'admin']

/** The dashboard on which navigation starts was opened by nobody. */
const isMobileOverlayPage = ({ name }: NavPage, hasHistory: boolean) =>
  name === 'dashboard' ? hasHistory : MOBILE_OVERLAY_PAGES.includes(name)

const TAB_VIEWS: Partial<Record<NavPageName, AppView>> = {
  chat: 'conversations',
  knowledge: 'library',
  assets: 'library',
  employees: 'agents',
  work: 'kovra',
  workItem: 'kovra',
  todo: 'kovra',
  projects: 'kovra',
  project: 'kovra',
}

const mobileViewForPage: NavViewMapper = (page) =>
  isMobileOverlayPage(page, true) ? 'keep' : (TAB_VIEWS[page.name] ?? null)

export const overlayPageOf = (nav: Navigation) => (isMobileOverlayPage(nav.page, nav.canGoBack()) ? nav.page : null)

/** The page of the tab, which stays as it is beneath an overlay. */
const tabPageOf = ({ page, history }: Navigation) =>
  [...history, page].findLast((each) => !isMobileOverlayPage(each, true)) ?? DASHBOARD_PAGE

export const useTabPage = () => useKovraNav(tabPageOf)

const tabOf = (page: NavPage): AppView => TAB_VIEWS[page.name] ?? viewForPage(page)

/** A window that became narrow goes on with its page. */
function continueFromDesktop(): void {
  const [nav, app] = [useKovraNav.getState(), useApp.getState()]
  const { page } = nav
  const documentId = useDocuments.getState().selectedId
  // As an opened page the dashboard lies over the tabs, which have no place for it.
  if (page.name === 'dashboard' && !nav.canGoBack()) nav.open(page)
  else if (page.name !== 'mirvox' && !isMobileOverlayPage(page, true)) app.setView(tabOf(page))
  // A desktop has peeks only beside the chat.
  if (page.name !== 'chat') app.closePeeks()
  else if (app.selectedConversationId) app.pushMobileStack('chat')
  if (page.name === 'documents' && documentId) app.openDocumentPeek(documentId)
}

/** What is on screen becomes the page, for a window that grows wide. */
function leaveToDesktop(): void {
  const [nav, app] = [useKovraNav.getState(), useApp.getState()]
  const tabPage = tabPageOf(nav)
  const page = overlayPageOf(nav) ?? (tabOf(tabPage) === app.view ? tabPage : pageForView(app.view, tabPage))
  useKovraNav.setState({ page })
  app.setView(viewForPage(page))
}

export function usePhoneNavigation(followsDesktop: boolean): void {
  const companyId = useSession((session) => session.activeCompanyId)
  useLayoutEffect(() => useKovraNav.getState().resetFor(companyId), [companyId])
  useLayoutEffect(() => {
    const uninstall = installNavViewMapper(mobileViewForPage)
    if (followsDesktop) continueFromDesktop()
    const unfollow = useApp.subscribe(({ view }, before) => {
      const nav = useKovraNav.getState()
      if (view !== before.view && overlayPageOf(nav)) nav.reset()
    })
    return () => {
      unfollow()
      uninstall()
      // Another person or company gets a new phone shell.
      if (!isMobileNow()) leaveToDesktop()
    }
  }, [followsDesktop])
}
