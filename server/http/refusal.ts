import { format } from 'node:util'
import { REFUSALS } from './refusal-texts'

type RefusalStatus = 400 | 401 | 403 | 404 | 409 | 413 | 415 | 429 | 503

/** A request that the server won't carry out. `message` is shown to people, `code` is read by the client. */
export class Refusal extends Error {
  constructor(
    readonly status: RefusalStatus,
    message: string,
    readonly code?: string,
    readonly inChinese = message,
  ) {
    super(message)
  }
}

/** What a person may meet, in both languages. A screen may know it by a `code` of its own. */
export function refused(name: keyof typeof REFUSALS, details: (string | number)[] = [], code: string = name): Refusal {
  const [status, english, chinese] = REFUSALS[name]
  return new Refusal(status, format(english, ...details), code, format(chinese, ...details))
}

/** For what the screens prevent, or say in their own words. */
export const invalid = (message: string, code?: string) => new Refusal(400, message, code)
export const forbidden = (message: string, code?: string) => new Refusal(403, message, code)
export const conflict = (message: string, code?: string) => new Refusal(409, message, code)
export const unavailable = (message: string, code?: string) => new Refusal(503, message, code)

/** What a person may not see is answered like what doesn't exist. */
export function found<Value>(value: Value | undefined | null | false, what: string): Value {
  if (!value) throw new Refusal(404, `${what} not found`, undefined, '这项内容已不存在，或者你看不到它')
  return value
}
