// The desktop app and the phone app, played inside the page. Pass one to `open` as `prepare`.
import type { Page } from 'playwright-core'
import type { DesktopToast } from '@/core/device/bridge'

declare global {
  interface Window {
    standIn: { calls: unknown[][]; emit(event: string, value?: unknown): void }
    standInMembers: {
      call<Answer>(name: string, answer?: Answer): (...given: unknown[]) => Promise<Answer>
      on(event: string): (listener: (value: never) => void) => () => void
    }
  }
}

function installRecorder() {
  const events = new EventTarget()
  window.standIn = { calls: [], emit: (event, detail) => events.dispatchEvent(new CustomEvent(event, { detail })) }
  window.standInMembers = {
    call:
      (name, answer) =>
      async (...given) => {
        window.standIn.calls.push([name, ...given])
        return answer as never
      },
    on: (event) => (listener) => {
      const hear = (heard: Event) => listener((heard as CustomEvent).detail as never)
      events.addEventListener(event, hear)
      return () => events.removeEventListener(event, hear)
    },
  }
}

/** What the page has asked of its app so far, each as name and arguments. */
export const callsOf = (page: Page) => page.evaluate(() => window.standIn.calls)

export const emit = (page: Page, event: string, value?: unknown) =>
  page.evaluate((sent) => window.standIn.emit(sent.event, sent.value), { event, value })

/** The pages of one device are its windows: a channel carries notifications between them. */
export async function desktopApp(page: Page) {
  await page.context().addInitScript(installRecorder)
  await page.context().addInitScript(() => {
    const { call, on } = window.standInMembers
    const channel = new BroadcastChannel('windows')
    channel.onmessage = ({ data }) => window.standIn.emit(data.event, data.value)
    window.mirvox = {
      isDesktop: true,
      platform: 'linux',
      app: { isFocused: call('isFocused', true), onFocusChange: on('focus') },
      menu: { onCommand: on('command') },
      notify: {
        push: (value: DesktopToast) => channel.postMessage({ event: 'toast', value }),
        focusConvo: (value) => channel.postMessage({ event: 'conversation', value }),
        onPush: on('toast'),
        onFocusConvo: on('conversation'),
        ready: call('ready'),
        setInteractive: call('setInteractive'),
        setHeight: call('setHeight'),
        painted: call('painted'),
      },
      update: {
        getAppInfo: call('getAppInfo', {
          version: '1.4.0',
          autoUpdateSupported: true,
          autoUpdateStatus: { status: 'idle' as const },
        }),
        getInfo: call('getInfo', { version: '1.5.0', releaseNotes: '## Faster\n- Search\n\n####### <b>plain</b>' }),
        onStatus: on('update'),
        check: () => Promise.reject(new Error("Error invoking remote method 'check': Error: no route to host")),
        download: call('download'),
        install: call('install'),
      },
    }
  })
}

export async function phoneApp(page: Page) {
  await page.addInitScript(installRecorder)
  await page.addInitScript(() => {
    const { call, on } = window.standInMembers
    window.Capacitor = {
      isNativePlatform: () => true,
      getPlatform: () => 'android',
      Plugins: {
        PushNotifications: {
          addListener: (event, listener) => on(event)(listener),
          checkPermissions: call('checkPermissions', { receive: 'prompt' as const }),
          requestPermissions: call('requestPermissions', { receive: 'granted' as const }),
          register: async () => window.standIn.emit('registration', { value: 'device-0123456789' }),
          removeAllDeliveredNotifications: call('removeAllDeliveredNotifications'),
        },
      },
    }
  })
}

/** In a browser: whether the window has the person's attention. */
export const setInFront = (page: Page, inFront: boolean) =>
  page.evaluate((focused) => {
    document.hasFocus = () => focused
    dispatchEvent(new Event(focused ? 'focus' : 'blur'))
  }, inFront)
