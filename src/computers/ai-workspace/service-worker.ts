import { SERVER_ORIGIN } from '@/core/transport/origin'

export const P2P_SW_SCOPE = '/api/kovra/t3code/ui/'
const P2P_SW_SCRIPT_PATH = `${P2P_SW_SCOPE}p2p-sw.js`
const AI_WORKSPACE_SW_ACTIVATION_WAIT_MS = 600

/** The worker that takes the workspace's own requests, such as those for pictures. None for a workspace of another origin. */
export async function registerP2PServiceWorker(): Promise<ServiceWorker | null> {
  if (SERVER_ORIGIN && SERVER_ORIGIN !== location.origin) return null
  try {
    const options = { scope: P2P_SW_SCOPE, updateViaCache: 'none' } as const
    const registration = await navigator.serviceWorker.register(P2P_SW_SCRIPT_PATH, options)
    // This page is outside the worker's scope, so `serviceWorker.ready` would never settle.
    const coming = registration.installing ?? registration.waiting
    if (coming && coming.state !== 'activated') {
      await new Promise((resolve) => {
        coming.addEventListener('statechange', () => ['activated', 'redundant'].includes(coming.state) && resolve(null))
        setTimeout(resolve, AI_WORKSPACE_SW_ACTIVATION_WAIT_MS)
      })
    }
    return registration.active
  } catch {
    return null
  }
}
