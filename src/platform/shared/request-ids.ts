// A request that must not happen twice keeps its id on the device until its outcome is known.
import { bytesToHex, randomBytes } from '@/core/rules/bytes'
import { getUserId } from '@/core/session/session'
import { readStored, writeStored } from '@/core/storage'
import { SERVER_OVERRIDE_KEY } from '@/core/transport/origin'

export const newRequestId = () => `ui-${bytesToHex(randomBytes(16))}`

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
