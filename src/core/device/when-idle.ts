const WITHOUT_IDLE_CALLBACK_MS = 200

/** Runs the task once the page has nothing better to do. Returns the function that calls it off. */
export function whenIdle(task: () => void, options?: IdleRequestOptions): () => void {
  // Safari has no idle callback.
  if (!globalThis.requestIdleCallback) {
    const timer = setTimeout(task, WITHOUT_IDLE_CALLBACK_MS)
    return () => clearTimeout(timer)
  }
  const request = requestIdleCallback(task, options)
  return () => cancelIdleCallback(request)
}
