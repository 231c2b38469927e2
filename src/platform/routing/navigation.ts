import { type MouseEvent, useEffect, useEffectEvent, useState } from 'react'
import type { Place } from '@/core/navigation/place'
import { fieldsOf, isFiniteNumber } from '@/core/rules/values'
import { showWayOut } from '@/ui/layers/escape-stack'
import { type Blocker, type HistoryAdapter, HistoryGuard, type VisitOptions } from './history-guard'
import { type ConsoleRoute, consoleBasePrefix, formatConsoleRoute, parseConsoleRoute } from './route'

const ROUTE_EVENT = 'kc:route'

const windowHistory: HistoryAdapter = {
  state: () => history.state ?? {},
  address: () => location.href,
  index() {
    const { index } = fieldsOf(fieldsOf(fieldsOf(window).navigation).currentEntry)
    return isFiniteNumber(index) && index >= 0 ? index : undefined
  },
  push(state, address) {
    history.pushState(state, '', address)
    // Back may have left one at this number that led to the same page.
    places.delete(placeKey())
  },
  replace: (state, address) => history.replaceState(state, '', address),
  go: (delta) => history.go(delta),
}

const places = new Map<string, Place>()
const placeKey = () => `${windowHistory.state().kcPosition} ${location.href}`

/** What this entry of the history was showing. */
export function currentPlace(): Place {
  const key = placeKey()
  const place = places.get(key) ?? new Map()
  places.set(key, place)
  return place
}

let guard: HistoryGuard | undefined

const staysInLayer = () =>
  showWayOut([...document.querySelectorAll('.kv-layer [data-way-out]')].at(-1)?.closest('.kv-layer'))

function consoleHistory(): HistoryGuard {
  guard ??= new HistoryGuard(windowHistory, () => window.dispatchEvent(new Event(ROUTE_EVENT)), staysInLayer)
  return guard
}

export const currentConsolePath = () => location.pathname + location.search
export const consoleHref = (route: ConsoleRoute) => formatConsoleRoute(route, consoleBasePrefix(location.pathname))

export function navigateConsole(route: ConsoleRoute, options: Omit<VisitOptions, 'detail'> = {}): void {
  const address = consoleHref(route)
  const isHere = address === currentConsolePath()
  if (isHere && !options.panel) return
  const detail = route.page === 'company' || route.page === 'component' || (route.page === 'blueprints' && !!route.id)
  consoleHistory().visit(address, { ...options, detail, replace: isHere || options.replace })
}

/** Back to the list that opened this page, exactly as it was left. */
export function returnToList(list: ConsoleRoute): void {
  if (windowHistory.state().kcDetailReturn) consoleHistory().back()
  else navigateConsole(list, { replace: true })
}

/** Any other click is the browser's: it opens a tab or a window. */
const onPlainClick = (act: () => void) => (event: MouseEvent) => {
  if (event.button !== 0 || event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) return
  event.preventDefault()
  act()
}

const consoleLinkClick = (route: ConsoleRoute) => onPlainClick(() => navigateConsole(route))
const returnLinkClick = (list: ConsoleRoute) => onPlainClick(() => returnToList(list))

/** To spread on an `<a>`. */
export const linkTo = (route: ConsoleRoute) => ({ href: consoleHref(route), onClick: consoleLinkClick(route) })
export const linkBackTo = (list: ConsoleRoute) => ({ href: consoleHref(list), onClick: returnLinkClick(list) })

/** Answers once, so that a reload doesn't open the panel again. */
export function takeHistoryPanel(): string | undefined {
  const { kcPanel, ...rest } = windowHistory.state()
  if (kcPanel) windowHistory.replace(rest)
  return kcPanel
}

export const readHistorySearch = () => windowHistory.state().kcSearch

export function writeHistorySearch(kcSearch: string | undefined): void {
  const { kcSearch: kept, ...rest } = windowHistory.state()
  if (kept !== kcSearch) windowHistory.replace(kcSearch === undefined ? rest : { ...rest, kcSearch })
}

export const guardedLeave = (action: () => void) => consoleHistory().leave(action)
export const blockConsoleNavigation = (blocker: Blocker) => consoleHistory().block(blocker)

export function useWindowEvent(name: string, listener: (event: Event) => void): void {
  const hear = useEffectEvent(listener)
  useEffect(() => {
    window.addEventListener(name, hear)
    return () => window.removeEventListener(name, hear)
  }, [name])
}

export const useRouteChange = (listener: () => void) => useWindowEvent(ROUTE_EVENT, listener)

/** For the shell alone; pages are given the route. */
export function useConsoleRoute(): ConsoleRoute {
  const [numbered] = useState(consoleHistory)
  const [route, setRoute] = useState(() => parseConsoleRoute(currentConsolePath()))
  useWindowEvent('popstate', () => numbered.onPop())
  useRouteChange(() => setRoute(parseConsoleRoute(currentConsolePath())))
  return route
}
