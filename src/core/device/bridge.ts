/** What the desktop app offers the page. Apps of many versions are about, so every member may be missing. */
export interface DesktopBridge {
  isDesktop?: boolean
  platform?: string
}

/** What the phone apps offer the page. */
export interface PhoneBridge {
  isNativePlatform?(): boolean
  getPlatform?(): string
}

declare global {
  interface Window {
    mirvox?: DesktopBridge
    Capacitor?: PhoneBridge
  }
}

export const desktopBridge = (): DesktopBridge | undefined => globalThis.window?.mirvox
export const phoneBridge = (): PhoneBridge | undefined => globalThis.window?.Capacitor
