import { memo, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { IS_DESKTOP_SHELL, IS_WINDOWS, TITLEBAR_INSET_PX } from '@/core/device/surface'
import { whenIdle } from '@/core/device/when-idle'
import { bindNavToMirvoxView, releaseMirvoxView, useKovraNav } from '@/core/navigation/nav'
import { placeOf } from '@/core/navigation/place'
import { Slot } from '@/core/registry'
import { useSession } from '@/core/session/session'
import { useComputerPanel } from '@/core/stores/computer-panel'
import { joinClassNames } from '@/ui/class-names'
import { cssVars } from '@/ui/css-vars'
import { PAGE_SCROLLER, useKeptScroll } from '@/ui/kept-scroll'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { takeLostFocusLater, useInitialFocus, useReturnFocus } from '@/ui/layers/focus'
import { PageSuspense } from '@/ui/page-suspense'
import { ChatPage } from '../pages/lazy-pages'
import { PageSwitch } from '../pages/page-switch'
import { useDock } from './dock'
import { Sidebar } from './sidebar'
import { TitleBar } from './title-bar'
import './desktop-shell.css'

const WINDOW_BUTTONS = TITLEBAR_INSET_PX ? 'left' : IS_DESKTOP_SHELL && IS_WINDOWS ? 'right' : undefined

export function DesktopShell() {
  const { width, docked, narrow, compact } = useDock()
  const minimized = useComputerPanel(({ presentation }) => presentation === 'minimized')
  const [sidebarOpen, setSidebarOpen] = useState(false)
  if (sidebarOpen && !docked) setSidebarOpen(false)
  useCompanyNavigation()
  useEffect(() => useKovraNav.subscribe(() => setSidebarOpen(false)), [])
  useEffect(() => whenIdle(ChatPage.preload), [])

  return (
    <div className="kv-page">
      <div
        className={joinClassNames('kovra-shell kv-window', IS_DESKTOP_SHELL && 'kv-window-full')}
        style={cssVars({ dock: `${width}px`, 'titlebar-inset': `${TITLEBAR_INSET_PX}px` })}
        data-window-buttons={WINDOW_BUTTONS}
        data-docked={docked || undefined}
        data-dock-narrow={narrow || undefined}
        data-dock-compact={compact || undefined}
        data-minimized={minimized || undefined}
      >
        {!docked && <Sidebar />}
        <div className="kv-main" inert={sidebarOpen}>
          <TitleBar isDocked={docked} sidebarOpen={sidebarOpen} onToggleSidebar={() => setSidebarOpen(!sidebarOpen)} />
          <PageArea />
        </div>
        {sidebarOpen && <OverlaidSidebar onClose={() => setSidebarOpen(false)} />}
      </div>
    </div>
  )
}

/** Before anything is painted, and in the same step as the phone shell's coming or going. */
function useCompanyNavigation() {
  const companyId = useSession((session) => session.activeCompanyId)
  useLayoutEffect(() => {
    useKovraNav.getState().resetFor(companyId)
    const unbind = bindNavToMirvoxView()
    return () => {
      unbind()
      releaseMirvoxView()
    }
  }, [companyId])
}

const PageArea = memo(function PageArea() {
  const companyId = useSession((session) => session.activeCompanyId)
  const page = useKovraNav((nav) => (nav.companyId === companyId ? nav.page : null))
  const area = useRef<HTMLElement>(null)
  useKeptScroll(area, PAGE_SCROLLER, page ? placeOf(page) : undefined)
  // A control that opens another page goes with its own.
  useEffect(() => {
    if (page) takeLostFocusLater(area.current)
  }, [page])
  return (
    <main ref={area} className="kv-page-area" tabIndex={-1}>
      {/* The chats hold it beside their list, which would jump with it. */}
      {page && page.name !== 'chat' && <Slot name="LiveMiniBar" props={{ conversationId: null }} />}
      {page && (
        <PageSuspense key={page.view ?? page.name}>
          <PageSwitch page={page} />
        </PageSuspense>
      )}
    </main>
  )
})

function OverlaidSidebar({ onClose }: { onClose(): void }) {
  const layer = useRef<HTMLDivElement>(null)
  useEscapeToClose(onClose)
  useReturnFocus()
  useInitialFocus(layer)
  return (
    <div ref={layer} className="kv-sidebar-overlay" tabIndex={-1}>
      <Sidebar />
      <div aria-hidden onClick={onClose} />
    </div>
  )
}
