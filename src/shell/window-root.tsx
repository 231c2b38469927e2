import { IS_NOTIFICATION_WINDOW } from '@/core/device/surface'
import { lazyPiece } from '@/core/lazy-piece'
import { AppRoot } from './app-root'
import { takeArrival } from './entry/address'

const DesktopNotificationWindow = lazyPiece(
  async () => (await import('./toasts/notification-window')).DesktopNotificationWindow,
)

// Taking the arrival uses it up, so the notification window leaves it to the main one.
const arrival = IS_NOTIFICATION_WINDOW ? null : takeArrival()

export function WindowRoot() {
  return arrival ? <AppRoot arrival={arrival} /> : <DesktopNotificationWindow />
}
