import { REAL_TIMERS } from '@/core/backoff-poller'

/** At most one timer of each name runs: starting it again replaces it. */
export class NamedTimers<Name> {
  private readonly running = new Map<Name, unknown>()

  constructor(private readonly timers = REAL_TIMERS) {}

  after(name: Name, milliseconds: number, task: () => void): void {
    this.cancel(name)
    const run = () => {
      this.running.delete(name)
      task()
    }
    this.running.set(name, this.timers.setTimeout(run, milliseconds))
  }

  every(name: Name, milliseconds: number, task: () => void): void {
    this.after(name, milliseconds, () => {
      this.every(name, milliseconds, task)
      task()
    })
  }

  has(name: Name): boolean {
    return this.running.has(name)
  }

  cancel(...names: Name[]): void {
    for (const name of names) {
      this.timers.clearTimeout(this.running.get(name))
      this.running.delete(name)
    }
  }

  cancelAll(): void {
    this.cancel(...this.running.keys())
  }
}
