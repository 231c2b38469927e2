import { readStored, writeStored } from '../storage'
import { getUserId, onContextChange } from './session'

/**
 * A device key for what a person wrote. It shows nothing before the server has named the person, outlives an
 * expired session, and goes on sign-out or when somebody else signs in. Owner `null` is nobody.
 */
export function personalStorage(key: string) {
  const ownerKey = `${key}.owner`
  const belongsTo = (userId: string) => (readStored(ownerKey) ?? userId) === userId

  function write(ownerId: string | null, text: string | null): void {
    writeStored(ownerKey, text === null ? null : ownerId)
    writeStored(key, ownerId ? text : null)
  }

  onContextChange(({ signedOut }) => {
    const userId = getUserId()
    if (signedOut || (userId && !belongsTo(userId))) write(null, null)
  })

  return { write, read: (userId: string | null) => (userId && belongsTo(userId) ? readStored(key) : null) }
}
