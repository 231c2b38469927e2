let loading: Promise<typeof import('./rfb-client')> | null = null

/** A failed load is tried again. */
export function loadRfbModule() {
  loading ??= import('./rfb-client').catch((error) => {
    loading = null
    throw error
  })
  return loading
}
