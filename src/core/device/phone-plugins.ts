// The phone apps' plug-ins, as far as the client uses them. `phonePlugin(name)` reaches one.
import type { Grid } from '../api/computers/terminal-wire'
import type { LiveCallPlugin } from './call-plugin'

interface Emitter<Events> {
  addListener<Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void): unknown
}

export type PushPermission = 'granted' | 'denied' | 'prompt' | 'prompt-with-rationale'

export interface PushPlugin
  extends Emitter<{
    registration: { value: string }
    registrationError: { error?: string }
    pushNotificationReceived: unknown
    pushNotificationActionPerformed: { notification?: { data?: unknown } }
  }> {
  checkPermissions(): Promise<{ receive: PushPermission }>
  requestPermissions(): Promise<{ receive: PushPermission }>
  register(): Promise<void>
  removeAllDeliveredNotifications(): Promise<void>
}

type Box = Record<'x' | 'y' | 'width' | 'height', number>

/** The app's own terminal view, which it lays over the page. */
interface NativeTerminalPlugin {
  attach(view: Box & { fontSize: number; background: string; foreground: string }): Promise<Grid>
  detach(): Promise<void>
  setFrame(frame: Box): Promise<Grid>
  setVisible(options: { visible: boolean }): Promise<void>
  write(output: { dataBase64: string }): Promise<void>
  reset(): Promise<void>
  addListener(name: 'terminalData', listener: (typed: { dataBase64: string }) => void): Promise<{ remove(): unknown }>
  addListener(name: 'terminalResize', listener: (grid: Grid) => void): Promise<{ remove(): unknown }>
}

export interface PhonePlugins {
  KovraNativeTerminal: NativeTerminalPlugin
  StatusBar: {
    setStyle(options: { style: 'DARK' | 'LIGHT' }): Promise<void>
    setBackgroundColor(options: { color: string }): Promise<void>
    setOverlaysWebView(options: { overlay: boolean }): Promise<void>
  }
  SplashScreen: { hide(): Promise<void> }
  Keyboard: Emitter<{
    keyboardWillShow: { keyboardHeight: number }
    keyboardDidShow: { keyboardHeight?: number }
    keyboardWillHide: unknown
    keyboardDidHide: unknown
  }>
  App: Emitter<{ backButton: { canGoBack: boolean }; appUrlOpen: { url: string } }> & { exitApp(): Promise<void> }
  Browser: { close(): Promise<void> }
  Haptics: {
    impact(options: { style: 'LIGHT' | 'MEDIUM' }): Promise<void>
    selectionStart(): Promise<void>
    selectionEnd(): Promise<void>
  }
  PushNotifications: PushPlugin
  LiveCall: LiveCallPlugin
  /** The product's own; only the iOS app has it. */
  FilePreview: { open(file: { url: string; name: string }): Promise<void> }
}
