// Two states are kept in step: the page, and the coarser view of `useApp` that the chat and the phone's tabs go by.
import { getUserId, onContextChange } from '../session/session'
import { createSignal } from '../signal'
import { createStore } from '../store'
import { type AppView, useApp } from '../stores/app'
import { DASHBOARD_PAGE, type NavPage, normalizePage, pageForView, samePage, viewForPage } from './pages'

const HISTORY_LIMIT = 30
const DESKTOP_ONLY_VIEWS: AppView[] = ['kovra', 'boards', 'calendar', 'documents', 'observability']

interface Trail {
  page: NavPage
  /** The pages that led here, oldest first. */
  history: NavPage[]
}

export interface Navigation extends Trail {
  /** The company for which page and history hold. */
  companyId: string | null
  go(page: NavPage): void
  /** Like `go`, but pushes even the page that is shown. */
  open(page: NavPage): void
  replace(page: NavPage): void
  back(): void
  /** Back, or to the dashboard, without the view following. */
  dismiss(): void
  reset(): void
  resetFor(companyId: string | null): void
  canGoBack(): boolean
}

const START: Trail = { page: DASHBOARD_PAGE, history: [] }

/** Each visit has a record of its own, by which Back finds what the page was showing. */
const pushed = (trail: Trail, page: NavPage): Trail => ({
  page: { ...page },
  history: [...trail.history, trail.page].slice(-HISTORY_LIMIT),
})
const popped = ({ history }: Trail): Trail => ({
  page: history.at(-1) ?? DASHBOARD_PAGE,
  history: history.slice(0, -1),
})

export const useKovraNav = createStore<Navigation>((set, get) => {
  function show(trail: Trail) {
    set(trail)
    syncViewToPage(trail.page)
  }
  return {
    ...START,
    companyId: null,
    go(page) {
      // A phone changes its tab without leaving the page, so the view may have to return to it.
      if (samePage(normalizePage(page), get().page)) syncViewToPage(get().page)
      else get().open(page)
    },
    open: (page) => show(pushed(get(), normalizePage(page))),
    replace: (page) => show({ page: normalizePage(page), history: get().history }),
    back() {
      if (get().canGoBack()) show(popped(get()))
    },
    dismiss: () => set(popped),
    reset: () => set(START),
    resetFor(companyId) {
      if (companyId !== get().companyId) set({ ...START, companyId })
    },
    canGoBack: () => get().history.length > 0,
  }
})

let ownerId: string | null = null

// The next person of the same company must not find the last one's pages.
onContextChange(() => {
  const userId = getUserId()
  if (!userId || userId === ownerId) return
  ownerId = userId
  useKovraNav.getState().reset()
})

/** `null` has no opinion; "keep" leaves the view alone. */
export type NavViewMapper = (page: NavPage) => AppView | 'keep' | null

let viewMapper: NavViewMapper | null = null

/** On a phone something is opened, and a call that covers the screen makes way for it. */
export const phoneOpenings = createSignal<void>('nav')

export function installNavViewMapper(mapper: NavViewMapper): () => void {
  viewMapper = mapper
  return () => {
    if (viewMapper === mapper) viewMapper = null
  }
}

function syncViewToPage(page: NavPage): void {
  // The phone's shell, which has the mapper, lays peeks over every page: they would hide this one.
  if (viewMapper) {
    useApp.getState().closePeeks()
    phoneOpenings.emit()
  }
  const view = viewMapper?.(page) ?? viewForPage(page)
  if (view !== 'keep' && view !== useApp.getState().view) useApp.getState().setView(view)
}

/** Makes the page follow view changes made elsewhere, until the returned function is called. */
export function bindNavToMirvoxView(): () => void {
  const { view } = useApp.getState()
  const { page, history } = useKovraNav.getState()
  const isFreshStart = view === 'conversations' && !history.length && samePage(page, DASHBOARD_PAGE)
  const aligned = isFreshStart ? page : pageForView(view, page)
  useKovraNav.setState({ page: aligned })
  syncViewToPage(aligned)

  return useApp.subscribe((app, before) => {
    if (app.view === before.view) return
    const trail = useKovraNav.getState()
    const next = pageForView(app.view, trail.page)
    if (!samePage(next, trail.page)) useKovraNav.setState(pushed(trail, next))
  })
}

/** The phone shell, which may take over from the desktop's, can't draw these views. */
export function releaseMirvoxView(): void {
  const { view, setView } = useApp.getState()
  if (DESKTOP_ONLY_VIEWS.includes(view)) setView('conversations')
}
