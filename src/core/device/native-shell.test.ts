// @vitest-environment happy-dom
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { bridgeErrorMessage } from './bridge'
import { nextViewportBaseline } from './keyboard'
import { initNativeShell } from './native-shell'

const listeners = new Map<string, (event: unknown) => void>()
const addListener = (name: string, listener: (event: unknown) => void) => listeners.set(name, listener)
const fire = (name: string, event: object = {}) => listeners.get(name)?.(event)
const [exitApp, close] = [vi.fn(), vi.fn(async () => {})]
const keyboardHeight = () => document.documentElement.style.getPropertyValue('--kb-height')
let platform = 'ios'

// This build of the app lacks the status bar's plug-in, which must not stop the others.
beforeAll(async () => {
  const Plugins = { Keyboard: { addListener }, App: { addListener, exitApp }, Browser: { close } }
  Object.assign(window, { Capacitor: { isNativePlatform: () => true, getPlatform: () => platform, Plugins } })
  vi.stubGlobal('innerHeight', 800)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  await initNativeShell()
})
afterEach(() => void vi.restoreAllMocks())

test.each([
  ['ios', 800, '300px', '300px'],
  ['android', 800, '0px', '300px'],
  ['android', 520, '0px', '0px'],
])('on %s with a viewport of %i px the page keeps %s clear, then %s', (name, height, whileShowing, onceShown) => {
  platform = name
  fire('keyboardWillShow', { keyboardHeight: 300 })
  expect([document.body.className, keyboardHeight()]).toEqual(['keyboard-open', whileShowing])
  vi.stubGlobal('innerHeight', height)
  fire('keyboardDidShow')
  expect(keyboardHeight()).toBe(onceShown)
  fire('keyboardDidHide')
  expect([document.body.className, keyboardHeight()]).toEqual(['', '0px'])
})

test('in a long document the keyboard lifts the line that is written, not the middle of the whole', () => {
  document.body.innerHTML = '<div contenteditable="true" tabindex="0"><p>first</p><p>last</p></div>'
  const [editor, last] = [document.querySelector('div'), document.querySelector('p + p')]
  editor?.focus()
  getSelection()?.collapse(last?.firstChild ?? null, 2)
  const lifted = vi.spyOn(Element.prototype, 'scrollIntoView').mockReturnValue()
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 700, 300, 20))
  fire('keyboardWillShow', { keyboardHeight: 300 })
  fire('keyboardDidShow')
  expect(lifted.mock.contexts).toEqual([last])
  fire('keyboardDidHide')
})

test('turning the phone with the keyboard open keeps the full height as the baseline', () => {
  const upright = { width: 390, height: 844 }
  expect(nextViewportBaseline(upright, { width: 844, height: 180 }, true, upright)).toEqual({ width: 844, height: 390 })
})

test('the back button leaves the app only when nobody else takes the step', () => {
  window.addEventListener('mirvox:hardware-back', (event) => event.preventDefault(), { once: true })
  fire('backButton', { canGoBack: false })
  fire('backButton', { canGoBack: true })
  expect(exitApp).not.toHaveBeenCalled()
  fire('backButton', { canGoBack: false })
  expect(exitApp).toHaveBeenCalledOnce()
})

test('a sign-in link reaches the page, and its token no log, even when it fails', () => {
  const logs = (['info', 'warn'] as const).map((level) => vi.spyOn(console, level).mockImplementation(() => {}))
  const url = 'kovra://auth?token=secret&companyId=c'
  fire('appUrlOpen', { url: 'kovra://author#token=other' })
  expect(location.hash).toBe('')
  fire('appUrlOpen', { url })
  expect(location.hash).toBe('#token=secret&companyId=c')
  expect(close).toHaveBeenCalledOnce()

  vi.spyOn(history, 'replaceState').mockImplementation(() => {
    throw new Error(`refused ${url}`)
  })
  fire('appUrlOpen', { url })
  const logged = logs.flatMap((log) => log.mock.calls).join()
  expect(logged).toContain('deep-link parse failed,kovra://auth')
  expect(logged).not.toContain('secret')
})

test.each([
  ["Error invoking remote method 'helper:stop': TypeError: disk full", 'disk full'],
  ["Error invoking remote method 'helper:stop': ", "Error invoking remote method 'helper:stop': "],
])("the desktop app's failure %j", (message, text) => expect(bridgeErrorMessage(new Error(message))).toBe(text))
