import type { AppView } from '../stores/app'

const NavPageOrder = [
  'dashboard',
  'todo',
  'work',
  'approvals',
  'projects',
  'chat',
  'employees',
  'knowledge',
  'assets',
  'calendar',
  'documents',
] as const

/** An entry of the main navigation. */
export type NavKey = (typeof NavPageOrder)[number] | 'budgets' | 'requirements' | 'admin'
export type NavPageName = NavKey | 'workItem' | 'project' | 'employee' | 'mirvox'

/** One page of the product, compared by value. */
export interface NavPage {
  name: NavPageName
  tab?: string
  itemId?: string
  projectId?: string
  agentId?: string
  workItemId?: string
  requirementId?: string | null
  channel?: string
  /** The view that a "mirvox" page embeds. */
  view?: AppView
}

export const DASHBOARD_PAGE: NavPage = { name: 'dashboard' }
export const BOARD_PAGE: NavPage = { name: 'work', tab: 'board' }

export function samePage(a: NavPage, b: NavPage): boolean {
  return (Object.keys({ ...a, ...b }) as (keyof NavPage)[]).every((field) => a[field] === b[field])
}

export function navKeysFor(optional: { budgets: boolean; requirements: boolean }): NavKey[] {
  return NavPageOrder.flatMap((key): NavKey[] => {
    if (key === 'approvals' && optional.budgets) return [key, 'budgets']
    return key === 'projects' && optional.requirements ? [key, 'requirements'] : [key]
  })
}

/** The entry that is highlighted while the page shows. */
export function navKeyForPage({ name }: NavPage): NavKey | null {
  if (name === 'workItem') return 'work'
  if (name === 'project') return 'projects'
  if (name === 'employee') return 'employees'
  return name === 'mirvox' ? null : name
}

const DEFAULT_PAGES: Partial<Record<NavKey, NavPage>> = {
  work: BOARD_PAGE,
  assets: { name: 'assets', tab: 'knowledge' },
  requirements: { name: 'requirements', requirementId: null },
  admin: { name: 'admin', tab: 'employees' },
}

export const defaultPageForNavKey = (key: NavKey): NavPage => DEFAULT_PAGES[key] ?? { name: key }

export function viewForPage({ name, tab, view }: NavPage): AppView {
  if (name === 'chat') return 'conversations'
  if (name === 'work' && tab === 'board') return 'boards'
  if (name === 'calendar' || name === 'documents') return name
  return (name === 'mirvox' && view) || 'kovra'
}

const VIEW_PAGES: Partial<Record<AppView, NavPage>> = {
  kovra: DASHBOARD_PAGE,
  conversations: { name: 'chat' },
  boards: BOARD_PAGE,
  calendar: { name: 'calendar' },
  documents: { name: 'documents' },
  agents: { name: 'employees' },
  library: { name: 'knowledge' },
}

/** The current page, if the view fits it; otherwise a new record, since each visit has its own. */
export function pageForView(view: AppView, current: NavPage): NavPage {
  if (viewForPage(current) === view || (view === 'kovra' && current.name !== 'mirvox')) return current
  return { ...(VIEW_PAGES[view] ?? { name: 'mirvox', view }) }
}

export function adminPageParams(tab?: string, channel?: string, agentId?: string): Omit<NavPage, 'name'> {
  if (tab === 'phone') return { tab: 'connections', channel: 'phone' }
  return tab === 'connections' && channel ? { tab, channel, ...(agentId && { agentId }) } : { tab }
}

export const normalizePage = (page: NavPage): NavPage =>
  page.name === 'admin' ? { name: 'admin', ...adminPageParams(page.tab, page.channel, page.agentId) } : page

const knowledgePage =
  (tab: string) =>
  (itemId?: string | null): NavPage => ({ name: 'knowledge', tab, ...(itemId && { itemId }) })

export const knowledgeReviewPage = knowledgePage('review')
export const knowledgeConsentPage = knowledgePage('consent')
