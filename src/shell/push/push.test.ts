// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PushPermission, PushPlugin } from '@/core/device/phone-plugins'
import { useSession } from '@/core/session/session'
import { holdRequests } from '@/core/stores/held-server.fixture'
import { usePrefs } from '@/core/stores/prefs'
import { initPush, pushDiagnostics, unregisterPush } from './push'

const server = holdRequests()
const [REGISTER, UNREGISTER] = ['POST /push/register', 'POST /push/unregister']
const pushRequests = () => server.waiting().filter((line) => line.includes('/push/'))

let permission: PushPermission
let deliverToken: (token: { value: string }) => void
const plugin = {
  addListener(name, listener) {
    if (name === 'registration') deliverToken = listener as typeof deliverToken
  },
  checkPermissions: async () => ({ receive: permission }),
  requestPermissions: async () => ({ receive: permission }),
  register: vi.fn(async () => deliverToken({ value: 'device' })),
  removeAllDeliveredNotifications: async () => {},
} satisfies PushPlugin

beforeEach(() => {
  permission = 'granted'
  plugin.register.mockClear()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  window.Capacitor = { isNativePlatform: () => true, Plugins: { PushNotifications: plugin } }
})

afterEach(async () => {
  if (!pushDiagnostics().tokenSuffix) return
  void unregisterPush()
  await server.answer(UNREGISTER, {})
})

async function start(preferences: object, status = 200) {
  void initPush()
  await server.answer('GET /me/preferences', preferences, status)
  await server.answer('GET /agents/autonomy', [])
}

test.each([
  ['is off', { 'notify.push': false }, 200],
  ['could not be read', {}, 500],
])('rule 1: nothing is registered when the preference %s', async (_, preferences, status) => {
  await start(preferences, status)
  expect(plugin.register).not.toHaveBeenCalled()
  expect(pushDiagnostics().lastError).toContain('preference')
})

test('rule 1: nothing is asked while signed out, not even by force', async () => {
  useSession.getState().clear()
  await initPush({ force: true })
  expect(plugin.register).not.toHaveBeenCalled()
})

test('rules 2 and 3: the switch unregisters at once, yet after a slow registration, and a late token is dropped', async () => {
  await start({})
  const registration = await server.take(REGISTER)
  void usePrefs.getState().setPref('notify.push', false)
  await server.answer('PUT /me/preferences', {})
  expect(pushRequests()).toEqual([])

  await registration.answer({})
  const unregistration = await server.take(UNREGISTER)
  expect(unregistration.body).toEqual({ token: 'device' })
  deliverToken({ value: 'late' })
  await unregistration.answer({})
  expect(pushRequests()).toEqual([])
})

test('a refused permission is read again when the app returns to the front', async () => {
  permission = 'denied'
  await start({})
  expect(pushDiagnostics().lastError).toBe('permission state from OS: denied')

  permission = 'granted'
  document.dispatchEvent(new Event('visibilitychange'))
  await server.answer(REGISTER, {})
  expect(pushDiagnostics()).toMatchObject({ lastStep: 'done', lastError: null, tokenSuffix: 'device' })
})
