import { Refusal } from '../http/refusal'
import { MINUTE } from '../time'

const WINDOW_MS = 10 * MINUTE

/** Counts attempts outside the store, because a refused write leaves nothing there. */
export class Throttle {
  /** Whoever tried last stands last. */
  private readonly attempts = new Map<string, number[]>()

  attempt(key: string, limit: number): void {
    const isRecent = (at = 0) => at > Date.now() - WINDOW_MS
    // Anyone may send any address, so what no longer counts must go.
    for (const [old, times] of this.attempts) {
      if (isRecent(times.at(-1))) break
      this.attempts.delete(old)
    }
    const recent = (this.attempts.get(key) ?? []).filter(isRecent)
    if (recent.length >= limit) throw new Refusal(429, 'Too many attempts', 'login_rate_limited')
    this.attempts.delete(key)
    this.attempts.set(key, [...recent, Date.now()])
  }

  forgive(key: string): void {
    this.attempts.delete(key)
  }
}
