import { Refusal } from '../http/refusal'
import { MINUTE } from '../time'

const WINDOW_MS = 10 * MINUTE

/** Counts attempts outside the store, because a refused write leaves nothing there. */
export class Throttle {
  private readonly attempts = new Map<string, number[]>()

  attempt(key: string, limit: number): void {
    const recent = (this.attempts.get(key) ?? []).filter((at) => at > Date.now() - WINDOW_MS)
    if (recent.length >= limit) throw new Refusal(429, 'Too many attempts', 'login_rate_limited')
    this.attempts.set(key, [...recent, Date.now()])
  }

  forgive(key: string): void {
    this.attempts.delete(key)
  }
}
