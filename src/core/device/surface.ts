import { desktopBridge, isNativeShell, nativePlatformName } from './bridge'

const address: Location | undefined = globalThis.location

export const IS_DESKTOP_SHELL = desktopBridge()?.isDesktop === true
export const IS_NOTIFICATION_WINDOW = address?.hash === '#notifications'
export const IS_WEB_ONLY = !IS_DESKTOP_SHELL && new URLSearchParams(address?.search).get('webonly') === '1'

export const IS_NATIVE_APP = isNativeShell()
export const IS_IOS_APP = IS_NATIVE_APP && nativePlatformName() === 'ios'
export const IS_ANDROID_APP = IS_NATIVE_APP && nativePlatformName() === 'android'
export const IS_MOBILE_APP = IS_IOS_APP || IS_ANDROID_APP

const PLATFORM = desktopBridge()?.platform || (globalThis.navigator?.platform?.toLowerCase() ?? 'web')
export const IS_MAC = PLATFORM === 'darwin' || PLATFORM.includes('mac')
export const IS_WINDOWS = PLATFORM.startsWith('win')
export const IS_LINUX = PLATFORM.startsWith('linux')

/** Room kept free for the window buttons of macOS. */
export const TITLEBAR_INSET_PX = IS_DESKTOP_SHELL && IS_MAC ? 84 : 0

export interface SurfaceCapabilities {
  surface: 'desktop-app' | 'mobile-app' | 'mobile-web' | 'web-desktop'
  localRuntimeManagement: boolean
  nativePush: boolean
  appAutoUpdate: boolean
}

export function surfaceCapabilities(desktop: boolean, phone: boolean, phoneLayout: boolean): SurfaceCapabilities {
  const browser = phoneLayout ? 'mobile-web' : 'web-desktop'
  return {
    surface: desktop ? 'desktop-app' : phone ? 'mobile-app' : browser,
    localRuntimeManagement: desktop,
    nativePush: desktop || phone,
    appAutoUpdate: desktop,
  }
}

/** A height of 0 is unknown, not low. */
export const isMobileLayout = (width: number, height = 0) => width < 768 || (height > 0 && height < 540)

export function kovraClientKind(): string {
  if (IS_DESKTOP_SHELL) return { darwin: 'desktop-macos', win32: 'desktop-windows' }[PLATFORM] ?? 'desktop-linux'
  if (IS_IOS_APP) return 'mobile-ios'
  return IS_ANDROID_APP ? 'mobile-android' : 'web'
}
