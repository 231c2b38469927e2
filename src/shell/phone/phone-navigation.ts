// On a phone a page is either part of a tab, or slides in over whatever tab is open.
import { useLayoutEffect } from 'react'
import { installNavViewMapper, type Navigation, type NavViewMapper, useKovraNav } from '@/core/navigation/nav'
import { DASHBOARD_PAGE, type NavPage, type NavPageName } from '@/core/navigation/pages'
import { useSession } from '@/core/session/session'
import { type AppView, useApp } from '@/core/stores/app'

const MOBILE_OVERLAY_PAGES: NavPageName[] = ['approvals', 'budgets', 'employee', 'calendar', 'documents', 'admin']

/** The dashboard on which navigation starts was opened by nobody. */
export const isMobileOverlayPage = ({ name }: NavPage, hasHistory: boolean) =>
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

export const mobileViewForPage: NavViewMapper = (page) =>
  isMobileOverlayPage(page, true) ? 'keep' : (TAB_VIEWS[page.name] ?? null)

export const overlayPageOf = (nav: Navigation) => (isMobileOverlayPage(nav.page, nav.canGoBack()) ? nav.page : null)

/** The page of the tab, which stays as it is beneath an overlay. */
export const useTabPage = () =>
  useKovraNav(
    ({ page, history }) => [...history, page].findLast((each) => !isMobileOverlayPage(each, true)) ?? DASHBOARD_PAGE,
  )

export function usePhoneNavigation(): void {
  const companyId = useSession((session) => session.activeCompanyId)
  useLayoutEffect(() => useKovraNav.getState().resetFor(companyId), [companyId])
  useLayoutEffect(() => installNavViewMapper(mobileViewForPage), [])
  useLayoutEffect(
    () =>
      useApp.subscribe(({ view }, before) => {
        const nav = useKovraNav.getState()
        if (view !== before.view && overlayPageOf(nav)) nav.reset()
      }),
    [],
  )
}
