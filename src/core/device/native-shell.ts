// The phone app's start-up. In a browser and in the desktop app it does nothing.
import { handleAppUrl, schemeAndHost } from './app-urls'
import { isNativeShell, nativePlatformName, phonePlugin } from './bridge'
import { trackKeyboard } from './keyboard'
import type { PhonePlugins } from './phone-plugins'
import { APPEARANCE_EVENT, HARDWARE_BACK_EVENT } from './window-events'

const SPLASH_MS = 400
const STATUS_BAR = {
  dark: { style: 'DARK', color: '#21252b' },
  light: { style: 'LIGHT', color: '#FAFCFE' },
} as const

/** A plug-in that is missing or fails must not keep the others from starting. */
async function withPlugin<Name extends keyof PhonePlugins>(
  name: Name,
  task: string,
  use: (plugin: PhonePlugins[Name]) => unknown,
): Promise<void> {
  try {
    const plugin = phonePlugin(name)
    if (!plugin) throw new Error(`the plug-in ${name} is missing`)
    await use(plugin)
  } catch (error) {
    console.warn(`[native] ${task} failed`, error)
  }
}

async function applyStatusBarStyle(theme: 'dark' | 'light'): Promise<void> {
  if (!isNativeShell()) return
  const { style, color } = STATUS_BAR[theme]
  await withPlugin('StatusBar', 'status bar setup', async (statusBar) => {
    await statusBar.setStyle({ style })
    if (nativePlatformName() === 'android') await statusBar.setBackgroundColor({ color })
  })
}

async function setUpStatusBar(): Promise<void> {
  window.addEventListener(APPEARANCE_EVENT, ({ detail }) => void applyStatusBarStyle(detail))
  await applyStatusBarStyle(document.documentElement.classList.contains('dark') ? 'dark' : 'light')
  await withPlugin('StatusBar', 'status bar setup', (statusBar) => statusBar.setOverlaysWebView({ overlay: false }))
}

/** A screen that has a step of its own to go back cancels the event. */
const hearBackButton = (app: PhonePlugins['App']) =>
  app.addListener('backButton', ({ canGoBack }) => {
    const isUnclaimed = window.dispatchEvent(new Event(HARDWARE_BACK_EVENT, { cancelable: true }))
    if (isUnclaimed && !canGoBack) void app.exitApp()
  })

const hearAppUrls = (app: PhonePlugins['App']) =>
  app.addListener('appUrlOpen', ({ url }) => {
    console.info('[native] appUrlOpen', schemeAndHost(url))
    handleAppUrl(url)
  })

let started = false

export async function initNativeShell(): Promise<void> {
  if (started || !isNativeShell()) return
  started = true
  setTimeout(() => withPlugin('SplashScreen', 'splash hide', (splash) => splash.hide()), SPLASH_MS)
  await Promise.all([
    setUpStatusBar(),
    withPlugin('Keyboard', 'keyboard listener', trackKeyboard),
    withPlugin('App', 'back-button listener', hearBackButton),
    withPlugin('App', 'appUrlOpen listener', hearAppUrls),
  ])
}
