// Device storage is missing in some web views and throws in private modes; nothing may depend on it.

export function readStored(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** `null` removes the key. False when the device didn't take it. */
export function writeStored(key: string, value: string | null): boolean {
  try {
    if (value === null) localStorage.removeItem(key)
    else localStorage.setItem(key, value)
    return true
  } catch {
    return false
  }
}

export function storedKeys(prefix: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(prefix))
  } catch {
    return []
  }
}

/** Hears what other tabs write under keys that begin so. */
export function onStoredElsewhere(prefix: string, listener: (change: StorageEvent) => void): void {
  globalThis.window?.addEventListener('storage', (change) => change.key?.startsWith(prefix) && listener(change))
}
