// What must never break:
// 1. Nothing is registered for nobody, or before the person's preference is known.
// 2. Turning the switch off unregisters at once: after a restart the device token is no longer known.
// 3. A registration that was under way never undoes an unregistration.
import { api } from '@/core/api'
import { phonePlugin } from '@/core/device/bridge'
import type { PushPermission, PushPlugin } from '@/core/device/phone-plugins'
import { IS_ANDROID_APP, IS_NATIVE_APP } from '@/core/device/surface'
import { errorMessage } from '@/core/errors'
import { once } from '@/core/once'
import { wantsPush } from '@/core/rules/account/preferences'
import { getUserId } from '@/core/session/session'
import { usePrefs } from '@/core/stores/prefs'
import { handlePushTap } from './push-tap'

export interface PushDiagnostics {
  supported: boolean
  prefEnabled: boolean
  permission: PushPermission | 'unknown'
  tokenSuffix: string | null
  lastError: string | null
  lastStep: 'idle' | 'load-plugin' | 'request-permission' | 'register' | 'done'
}

const progress: Pick<PushDiagnostics, 'permission' | 'lastError' | 'lastStep'> = {
  permission: 'unknown',
  lastError: null,
  lastStep: 'idle',
}
let token: string | null = null
let wanted = false
let listening = false
let lastRequest: Promise<unknown> = Promise.resolve()

const pushPreferenceEnabled = () => wantsPush(usePrefs.getState().prefs)

export const pushDiagnostics = (): PushDiagnostics => ({
  supported: IS_NATIVE_APP,
  prefEnabled: pushPreferenceEnabled(),
  tokenSuffix: token?.slice(-8) ?? null,
  ...progress,
})

const log = (text: string, ...details: unknown[]) => console.info(`[push] ${text}`, ...details)

function fail(text: string, problem: unknown, logged = problem): void {
  progress.lastError = errorMessage(problem)
  console.warn(`[push] ${text}`, logged)
}

/** The server hears of the device in the order in which things happened. */
function inTurn(request: () => Promise<unknown>): Promise<unknown> {
  lastRequest = lastRequest.then(request, request)
  return lastRequest
}

function loadPushPlugin(): PushPlugin | undefined {
  const plugin = phonePlugin('PushNotifications')
  if (!plugin && IS_NATIVE_APP) console.warn('[push] the plug-in is unavailable')
  return plugin
}

function registerToken({ value }: { value: string }): void {
  if (!wanted || !getUserId()) return
  token = value
  progress.lastError = null
  log('registration event — token suffix=', value.slice(-8))
  inTurn(() => api.registerPushDevice({ platform: IS_ANDROID_APP ? 'android' : 'ios', token: value })).then(
    () => log('/push/register OK'),
    (error) => fail('/push/register failed', error),
  )
}

function listenTo(plugin: PushPlugin): void {
  if (listening) return
  listening = true
  log('attaching lifecycle listeners')
  plugin.addListener('registration', registerToken)
  plugin.addListener('registrationError', ({ error }) =>
    fail('APNs registration failed', error || 'registration failed'),
  )
  plugin.addListener('pushNotificationActionPerformed', ({ notification }) =>
    handlePushTap(notification?.data).catch((error) => console.warn('[push] open notification failed', error)),
  )
}

const followPreference = once(() =>
  usePrefs.subscribe((now, before) => {
    if (now.loaded && wantsPush(now.prefs) !== wantsPush(before.prefs)) void initPush()
  }),
)

/** A permission is granted in the system's settings, and no event tells of it. */
const retryInForeground = once(() =>
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState !== 'visible' || token) return
    log('visibilitychange → app foregrounded without token; retrying init')
    void initPush()
  }),
)

async function preferenceAllows(): Promise<boolean> {
  if (!usePrefs.getState().loaded) await usePrefs.getState().load()
  if (!usePrefs.getState().loaded) {
    fail('init bail:', 'the preferences could not be loaded')
    retryInForeground()
    return false
  }
  if (pushPreferenceEnabled()) return true
  progress.lastError = 'in-app preference notify.push is OFF — toggle it on to re-enable.'
  log('init bail: prefs notify.push is OFF')
  await unregisterPush()
  return false
}

async function readPermission(plugin: PushPlugin, call: 'checkPermissions' | 'requestPermissions') {
  try {
    progress.permission = (await plugin[call]()).receive
    log(`${call} →`, progress.permission)
    return progress.permission
  } catch (error) {
    fail(`${call} threw`, error)
    return null
  }
}

async function obtainPermission(plugin: PushPlugin): Promise<PushPermission | null> {
  const permission = await readPermission(plugin, 'checkPermissions')
  if (!permission?.startsWith('prompt')) return permission
  progress.lastStep = 'request-permission'
  return readPermission(plugin, 'requestPermissions')
}

async function askForToken(plugin: PushPlugin): Promise<void> {
  progress.lastStep = 'register'
  try {
    await plugin.register()
    progress.lastStep = 'done'
    log('waiting for the registration event')
  } catch (error) {
    fail('register threw', error)
  }
}

/** Never rejects: what went wrong stands in the diagnostics. `force` passes over the preference. */
export async function initPush({ force = false } = {}): Promise<void> {
  if (!getUserId()) return
  Object.assign(progress, { lastStep: 'load-plugin', lastError: null })
  log('init begin force=', force, 'native=', IS_NATIVE_APP)
  const plugin = loadPushPlugin()
  if (!plugin) {
    const reason = IS_NATIVE_APP ? 'the push plug-in failed to load in this build' : 'not running inside the phone app'
    return fail('init bail: loadPlugin returned null —', reason)
  }
  followPreference()
  if (!force && !(await preferenceAllows())) return

  wanted = true
  listenTo(plugin)
  const permission = await obtainPermission(plugin)
  if (!permission || !wanted) return
  if (permission === 'granted') await askForToken(plugin)
  else fail('init bail: permission not granted →', `permission state from OS: ${permission}`, permission)
  retryInForeground()
}

/** Never rejects. The request needs the session, so this comes before a sign-out. */
export async function unregisterPush(): Promise<void> {
  const known = token
  wanted = false
  token = null
  if (known) {
    await inTurn(() => api.unregisterPushDevice({ token: known })).catch((error) =>
      console.warn('[push] /push/unregister failed', error),
    )
  }
  await loadPushPlugin()
    ?.removeAllDeliveredNotifications()
    .catch(() => {})
}
