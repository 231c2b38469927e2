// The panel that shows a digital employee's computer. Any screen opens it here; the shell alone draws it.
import { useWindowSize } from '../device/window-size'
import { onContextChange } from '../session/session'
import { readStored, writeStored } from '../storage'
import { createStore } from '../store'

const DOCK_MIN_WINDOW_WIDTH = 960
const DOCK_WIDTH_KEY = 'kovra.desktop.dockWidth'
export const DOCK_MIN_WIDTH = 420
export const DOCK_DEFAULT_WIDTH = 580
const MAX_DOCK_SHARE = 0.72
const MIN_SHELL_WIDTH = 360

export type ComputerPanelTab = 't3code' | 'desktop' | 'terminal' | 'files'
export type PanelPresentation = 'fullscreen' | 'docked' | 'minimized'

export interface ComputerPanelSession {
  computerId: string
  agentId?: string
  name?: string
  /** The tab that was asked for; `activeTab` is the one shown. */
  tab?: ComputerPanelTab
  activeTab: ComputerPanelTab
  initialSession?: string
  /** Grows when the open window is asked for a session, which may be the same again. */
  sessionAsks?: number
  initialAppHint?: string
}

type PanelRequest = Omit<ComputerPanelSession, 'tab' | 'activeTab' | 'sessionAsks'> & { initialTab?: ComputerPanelTab }

interface ComputerPanel {
  session: ComputerPanelSession | null
  presentation: PanelPresentation
  lastVisiblePresentation: Exclude<PanelPresentation, 'minimized'>
  dockWidth: number
  open(request: PanelRequest): void
  minimize(): void
  restore(): void
  toggleDock(): void
  setDockWidth(width: number, windowWidth: number): void
  setActiveTab(tab: ComputerPanelTab): void
  close(): void
}

export const isSamePanelTarget = (
  session: ComputerPanelSession | null,
  { computerId, agentId }: Pick<ComputerPanelSession, 'computerId' | 'agentId'>,
): session is ComputerPanelSession => session?.computerId === computerId && session.agentId === agentId

export const canDock = (windowWidth: number) => windowWidth >= DOCK_MIN_WINDOW_WIDTH

export function clampDockWidth(width: number, windowWidth: number): number {
  const widest = Math.min(windowWidth * MAX_DOCK_SHARE, windowWidth - MIN_SHELL_WIDTH)
  return Math.round(Math.max(DOCK_MIN_WIDTH, Math.min(width, widest)))
}

export const effectivePresentation = (presentation: PanelPresentation, windowWidth: number): PanelPresentation =>
  presentation === 'docked' && !canDock(windowWidth) ? 'fullscreen' : presentation

function storedDockWidth(): number {
  const width = Number(readStored(DOCK_WIDTH_KEY))
  return Number.isFinite(width) && width >= DOCK_MIN_WIDTH ? Math.round(width) : DOCK_DEFAULT_WIDTH
}

const shown = (presentation: ComputerPanel['lastVisiblePresentation']) => ({
  presentation,
  lastVisiblePresentation: presentation,
})

export const useComputerPanel = createStore<ComputerPanel>((set, get) => ({
  session: null,
  ...shown('fullscreen'),
  dockWidth: storedDockWidth(),

  open({ initialTab: tab, ...request }) {
    const { session, presentation, lastVisiblePresentation } = get()
    if (isSamePanelTarget(session, request)) {
      const sessionAsks = (session.sessionAsks ?? 0) + Number(Boolean(request.initialSession))
      const news = { ...request, sessionAsks, tab, activeTab: tab }
      const given = Object.entries(news).filter(([, value]) => value !== undefined)
      set({ session: { ...session, ...Object.fromEntries(given) }, ...shown(lastVisiblePresentation) })
    } else {
      const place = presentation === 'docked' ? 'docked' : 'fullscreen'
      set({ session: { ...request, tab, activeTab: tab ?? 't3code' }, ...shown(place) })
    }
  },
  minimize: () => set((panel) => (panel.session ? { presentation: 'minimized' } : panel)),
  restore: () => set(shown(get().lastVisiblePresentation)),
  toggleDock: () => set(shown(get().presentation === 'docked' ? 'fullscreen' : 'docked')),
  setDockWidth(width, windowWidth) {
    const dockWidth = clampDockWidth(width, windowWidth)
    set({ dockWidth })
    writeStored(DOCK_WIDTH_KEY, String(dockWidth))
  },
  setActiveTab(activeTab) {
    const { session } = get()
    if (session && session.activeTab !== activeTab) set({ session: { ...session, activeTab } })
  },
  close: () => set({ session: null, ...shown('fullscreen') }),
}))

/** How much of the window the panel takes from the shell: 0 unless it is docked. */
export function dockedWidth(windowWidth: number): number {
  const { session, presentation, dockWidth } = useComputerPanel.getState()
  return session && presentation === 'docked' && canDock(windowWidth) ? clampDockWidth(dockWidth, windowWidth) : 0
}

/** Like `useWindowSize`, for answers that also depend on `dockedWidth`. */
export function useDockedSize<Picked extends boolean | number>(pick: (windowWidth: number) => Picked): Picked {
  useComputerPanel(() => pick(window.innerWidth))
  return useWindowSize(pick)
}

onContextChange(() => useComputerPanel.getState().close())
