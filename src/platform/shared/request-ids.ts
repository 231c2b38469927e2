// A request that must not happen twice keeps its id on the device until its outcome is known.
import { getUserId } from '@/core/session/session'
import { readStored, writeStored } from '@/core/storage'
import { SERVER_OVERRIDE_KEY } from '@/core/transport/origin'

export function newRequestId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  return `ui-${Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')}`
}

function lastRequestKey(scope: string): string | null {
  const userId = getUserId()
  return (
    userId && `kovra.platform.lastRequest.${JSON.stringify([readStored(SERVER_OVERRIDE_KEY) ?? '', userId, scope])}`
  )
}

export function readLastRequest(scope: string): string | null {
  const key = lastRequestKey(scope)
  return key && readStored(key)
}

export function saveLastRequest(scope: string, id: string | null): void {
  const key = lastRequestKey(scope)
  if (key) writeStored(key, id)
}

/** Another window may have begun a newer request since. */
export function clearLastRequest(scope: string, id: string): void {
  if (readLastRequest(scope) === id) saveLastRequest(scope, null)
}
