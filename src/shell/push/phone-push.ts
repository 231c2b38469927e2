// For screens that every surface shows: only the phone apps load the code for push.
import { IS_NATIVE_APP } from '@/core/device/surface'

async function inPhoneApp(operation: 'initPush' | 'unregisterPush'): Promise<void> {
  if (!IS_NATIVE_APP) return
  await import('./push').then(
    (push) => push[operation](),
    (error) => console.warn('[push] code unavailable', error),
  )
}

export const startPush = () => inPhoneApp('initPush')
export const stopPush = () => inPhoneApp('unregisterPush')
