/** After it, the same text is meant as something new. */
const REQUEST_KEY_TTL_MS = 60_000

const pendingRequestKeys = new Map<string, { requestId: string; createdAt: number }>()

/** `randomUUID` exists on secure origins only. */
export const newClientRequestId = (): string =>
  globalThis.crypto?.randomUUID?.() ?? `req-${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`

/** The same create, tried again after a failure that may have reached the server, carries the same id. */
export function requestKeyFor(operation: string, payload: unknown) {
  const key = `${operation}:${JSON.stringify(payload)}`
  const held = pendingRequestKeys.get(key)
  const isHeld = held && Date.now() - held.createdAt < REQUEST_KEY_TTL_MS
  const entry = isHeld ? held : { requestId: newClientRequestId(), createdAt: Date.now() }
  const { requestId } = entry
  pendingRequestKeys.set(key, entry)
  function complete() {
    if (pendingRequestKeys.get(key)?.requestId === requestId) pendingRequestKeys.delete(key)
  }
  function fail(error?: unknown) {
    const status = Number((error as { status?: unknown } | undefined)?.status)
    if (!error || (status >= 400 && status < 500)) complete()
    // A long upload that outlasted its key may have arrived all the same: the next press must not send it anew.
    else if (Date.now() - entry.createdAt >= REQUEST_KEY_TTL_MS) entry.createdAt = Date.now()
  }
  return { requestId, complete, fail }
}

/** Runs a create under its request key, and settles the key by the outcome. */
export async function createOnce<Answer>(
  operation: string,
  payload: unknown,
  create: (requestId: string) => Promise<Answer>,
): Promise<Answer> {
  const key = requestKeyFor(operation, payload)
  try {
    const answer = await create(key.requestId)
    key.complete()
    return answer
  } catch (error) {
    key.fail(error)
    throw error
  }
}
