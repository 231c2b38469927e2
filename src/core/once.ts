/** For listeners and timers that last as long as the page, however often their start is called. */
export function once(install: () => void): () => void {
  let installed = false
  return () => {
    if (installed) return
    installed = true
    install()
  }
}

/** Callers share one load. A failed one is forgotten, so that the next caller tries again. */
export function loadOnce<Loaded>(load: () => Promise<Loaded>): () => Promise<Loaded> {
  let loading: Promise<Loaded> | undefined
  return () => {
    loading ??= load().catch((error) => {
      loading = undefined
      throw error
    })
    return loading
  }
}
