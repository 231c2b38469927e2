/** Listeners in the order in which they came. One listener's fault never stops the next. */
export function createSignal<Value>(name: string) {
  const listeners = new Set<(value: Value) => void>()
  return {
    on(listener: (value: Value) => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    emit(value: Value): void {
      for (const listener of listeners) {
        try {
          listener(value)
        } catch (error) {
          console.error(`[${name}] a listener failed`, error)
        }
      }
    },
  }
}
