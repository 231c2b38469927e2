import { useEffect, useRef, useState } from 'react'
import { ConfirmHost } from '@/ui/console/confirm'
import { PAGE_SCROLLER, useKeptScroll } from '@/ui/kept-scroll'
import { takeLostFocusLater } from '@/ui/layers/focus'
import { StatusToast } from '@/ui/layers/status-toast'
import { OpsAdminApi } from '../api/ops'
import { useOverviewAlerts } from '../overview/use-overview-alerts'
import {
  currentPlace,
  guardedLeave,
  readHistorySearch,
  useConsoleRoute,
  useRouteChange,
  writeHistorySearch,
} from '../routing/navigation'
import { navSectionOf } from '../routing/route'
import { useAnswer } from '../shared/hooks'
import { PhoneHead, PhoneTabBar, Sidebar } from './navigation-bars'
import { PageSwitch } from './pages'
import { SearchPalette, usePaletteShortcut } from './search-palette'

interface ConsoleShellProps {
  email?: string
  platformProvisioning: boolean
  onSignOut(): void
}

const QUERY_PAUSE_MS = 250

/** The palette's query, `undefined` while it is closed. The history entry keeps it, so that Back opens it again. */
function usePaletteQuery() {
  const [query, setQuery] = useState(readHistorySearch)
  useRouteChange(() => setQuery(readHistorySearch()))
  useEffect(() => {
    if (query === undefined) return
    const timer = setTimeout(writeHistorySearch, QUERY_PAUSE_MS, query)
    return () => clearTimeout(timer)
  }, [query])
  const open = () => setQuery((kept) => kept ?? '')
  usePaletteShortcut(open)

  function close() {
    writeHistorySearch(undefined)
    setQuery(undefined)
  }
  return { query, setQuery, open, close }
}

export function ConsoleShell({ email, platformProvisioning, onSignOut }: ConsoleShellProps) {
  const route = useConsoleRoute()
  const area = useRef<HTMLElement>(null)
  useKeptScroll(area, PAGE_SCROLLER, currentPlace())
  // A control that opens another page goes with its own.
  useEffect(() => {
    if (route) takeLostFocusLater(area.current)
  }, [route])
  const alerts = useOverviewAlerts()
  const stats = useAnswer(OpsAdminApi.stats)
  const palette = usePaletteQuery()
  const section = navSectionOf(route)
  const account = { email, section, onSignOut: () => guardedLeave(onSignOut) }
  /** On a phone the bar above already says what the page's title would. */
  const isNamedAbove = section === route.page && section !== 'overview'

  return (
    <div className="kovra-shell kv-page">
      <div className="kv-window kv-operators">
        <Sidebar {...account} userCount={stats.data?.users.total} pending={alerts.pending} onSearch={palette.open} />
        <PhoneHead route={route} onSearch={palette.open} />
        <main ref={area} className="kv-page-area" tabIndex={-1} data-named-above={isNamedAbove || undefined}>
          <PageSwitch
            route={route}
            alerts={alerts}
            stats={stats.data}
            platformProvisioning={platformProvisioning}
            onAccessChanged={stats.reload}
          />
        </main>
        <PhoneTabBar {...account} />
      </div>
      {palette.query !== undefined && (
        <SearchPalette query={palette.query} onQuery={palette.setQuery} onClose={palette.close} />
      )}
      <ConfirmHost />
      <StatusToast />
    </div>
  )
}
