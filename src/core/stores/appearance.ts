import { desktopBridge } from '../device/bridge'
import { APPEARANCE_EVENT } from '../device/window-events'
import { oneOf } from '../rules/values'
import { onStoredElsewhere, readStored, writeStored } from '../storage'
import { createStore } from '../store'

export const APPEARANCES = ['system', 'light', 'dark'] as const
export type Appearance = (typeof APPEARANCES)[number]
type ResolvedAppearance = Exclude<Appearance, 'system'>

// The page's start script reads the same key, to be dark from the first frame on.
const APPEARANCE_KEY = 'mirvox.appearance'
const THEME_COLORS = { light: '#00A8F0', dark: '#21252b' }

const darkScheme = globalThis.window?.matchMedia?.('(prefers-color-scheme: dark)')
const asChoice = (stored: string | null) => oneOf(APPEARANCES, stored, 'system')

async function tellDesktopApp(choice: Appearance) {
  try {
    await desktopBridge()?.theme?.set?.(choice)
  } catch {}
}

function applyAppearance(choice: Appearance, resolved: ResolvedAppearance): void {
  if (!globalThis.document) return
  document.documentElement.classList.toggle('dark', resolved === 'dark')
  document.querySelector('meta[name="theme-color"]')?.setAttribute('content', THEME_COLORS[resolved])
  window.dispatchEvent(new CustomEvent(APPEARANCE_EVENT, { detail: resolved }))
  void tellDesktopApp(choice)
}

interface AppearanceStore {
  appearance: Appearance
  resolved: ResolvedAppearance
  setAppearance(choice: Appearance): void
}

export const useAppearance = createStore<AppearanceStore>(() => ({
  appearance: 'system',
  resolved: 'light',
  setAppearance(choice) {
    adopt(choice)
    writeStored(APPEARANCE_KEY, choice)
  },
}))

function adopt(appearance: Appearance) {
  const ofSystem = darkScheme?.matches ? 'dark' : 'light'
  const resolved = appearance === 'system' ? ofSystem : appearance
  useAppearance.setState({ appearance, resolved })
  applyAppearance(appearance, resolved)
}

adopt(asChoice(readStored(APPEARANCE_KEY)))

darkScheme?.addEventListener('change', () => {
  if (useAppearance.getState().appearance === 'system') adopt('system')
})

// Another tab's choice is not written back: two tabs would hand stale values to each other.
onStoredElsewhere(APPEARANCE_KEY, ({ newValue }) => {
  const choice = asChoice(newValue)
  if (choice !== useAppearance.getState().appearance) adopt(choice)
})
