let loading: Promise<typeof import('./rfb-client')> | null = null

/** A failed load is tried again. */
export function loadRfbModule() {
  loading ??= import('./rfb-client').catch((error) => {
    loading = null
    throw error
  })
  return loading
}

/** Ahead of need, so that connecting doesn't wait for code. */
export const preloadDesktop = (): void => void loadRfbModule().catch(() => {})
