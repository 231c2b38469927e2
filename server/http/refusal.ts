type RefusalStatus = 400 | 401 | 403 | 404 | 409 | 413 | 415 | 429 | 503

/** A request that the server won't carry out. `message` is shown to people, `code` is read by the client. */
export class Refusal extends Error {
  constructor(
    readonly status: RefusalStatus,
    message: string,
    readonly code?: string,
  ) {
    super(message)
  }
}

export const invalid = (message: string, code?: string) => new Refusal(400, message, code)
export const forbidden = (message: string, code?: string) => new Refusal(403, message, code)
export const conflict = (message: string, code?: string) => new Refusal(409, message, code)
export const unavailable = (message: string, code?: string) => new Refusal(503, message, code)

/** What a person may not see is answered like what doesn't exist. */
export function found<Value>(value: Value | undefined | null | false, what: string): Value {
  if (!value) throw new Refusal(404, `${what} not found`, 'gone')
  return value
}
