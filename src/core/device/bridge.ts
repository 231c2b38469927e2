// What the desktop app and the phone apps offer the page. Apps of many versions are about, so every member may be missing.
import { errorMessage } from '../errors'
import type { ComputerHelper } from './computer-helper'
import type { PhonePlugins } from './phone-plugins'

type Subscribe<Value> = (listener: (value: Value) => void) => () => void

/** One message notification, on its way from the main window to the notification window. */
export interface DesktopToast {
  id: string
  messageId: string
  conversationId: string
  conversationTitle: string
  authorId: string
  authorName: string
  authorAvatarUrl: string | null
  authorInitial: string
  authorAvatarBg?: string
  body: string
  at: number
  unreadCount: number
}

export interface UpdateStatus {
  status:
    | 'idle'
    | 'checking'
    | 'update-not-available'
    | 'update-available'
    | 'downloading'
    | 'update-downloaded'
    | 'error'
    | 'unsupported'
  version?: string
  percent?: number | null
  transferred?: number | null
  total?: number | null
  detail?: string
  /** A scheduled task of the operating system installs the new version, not the app. */
  systemInstall?: boolean
}

export interface AppInfo {
  version: string
  autoUpdateStatus: UpdateStatus
  autoUpdateSupported: boolean
}

export interface ReleaseInfo {
  version: string
  releaseNotes?: string
}

export interface ScreenSources {
  /** The operating system's permission to record the screen. */
  access: string
  sources: { id: string; kind: string; name: string; thumbnail?: string }[]
}

export type WindowMode = 'purpose' | 'host' | 'workspace' | 'signin'

interface DesktopBridge {
  isDesktop?: boolean
  platform?: string
  auth?: { onToken?: Subscribe<{ token: string; companyId?: string | null }> }
  app?: { isFocused?(): Promise<boolean>; onFocusChange?: Subscribe<boolean> }
  notify?: {
    // In the main window
    push?(toast: DesktopToast): void
    onVisible?: Subscribe<void>
    onFocusConvo?: Subscribe<string>
    // In the notification window
    onPush?: Subscribe<DesktopToast>
    ready?(): void
    setInteractive?(interactive: boolean): void
    setHeight?(pixels: number): void
    painted?(): void
    focusConvo?(conversationId: string): void
  }
  dock?: { setUnreadDot?(unread: boolean): void }
  update?: {
    getAppInfo?(): Promise<AppInfo>
    getInfo?(): Promise<ReleaseInfo | null | undefined>
    onStatus?: Subscribe<UpdateStatus>
    check?(): Promise<void>
    download?(): Promise<void>
    install?(): Promise<void>
  }
  menu?: { onCommand?: Subscribe<string> }
  kovraWindow?: { setMode?(state: { mode: WindowMode; canManage: boolean }): void }
  window?: { showMenu?(request: { menu: 'app' | 'edit'; locale: string; x: number; y: number }): void }
  theme?: { set?(choice: 'system' | 'light' | 'dark'): void | Promise<void> }
  clipboard?: { writeText?(text: string): void | Promise<void> }
  files?: {
    open?(url: string, name: string): Promise<{ ok: boolean; reason?: string }>
    download?(url: string, name: string): Promise<{ state: string }>
    read?(url: string, maxBytes: number): Promise<{ ok: true; bytes: Uint8Array } | { ok: false; reason?: string }>
  }
  screenShare?: {
    sources?(): Promise<ScreenSources>
    /** True when the next request for the display will be given this source. */
    choose?(sourceId: string): Promise<boolean>
    openSettings?(): Promise<void>
  }
  computerHelper?: ComputerHelper
}

interface PhoneBridge {
  isNativePlatform?(): boolean
  getPlatform?(): string
  Plugins?: Partial<PhonePlugins>
}

declare global {
  interface Window {
    mirvox?: DesktopBridge
    Capacitor?: PhoneBridge
  }
}

export const desktopBridge = (): DesktopBridge | undefined => globalThis.window?.mirvox
const phoneBridge = (): PhoneBridge | undefined => globalThis.window?.Capacitor

export const isNativeShell = () => phoneBridge()?.isNativePlatform?.() === true
export const nativePlatformName = () => phoneBridge()?.getPlatform?.() ?? null

/** Nothing outside the phone app, and in a build of it that lacks the plug-in. */
export const phonePlugin = <Name extends keyof PhonePlugins>(name: Name): PhonePlugins[Name] | undefined =>
  isNativeShell() ? phoneBridge()?.Plugins?.[name] : undefined

export const getComputerHelper = () => desktopBridge()?.computerHelper ?? null

/** Hears the desktop app's application menu; returns the way to stop. */
export const onMenuCommand = (listener: (command: string) => void) =>
  desktopBridge()?.menu?.onCommand?.(listener) ?? (() => {})

/** A failure of the desktop app, without the wrapping that its way to the page adds. */
export function bridgeErrorMessage(error: unknown): string {
  const message = errorMessage(error)
  return message.replace(/^Error invoking remote method '[^']*':\s*(?:[A-Za-z]*Error:\s*)?/, '').trim() || message
}
