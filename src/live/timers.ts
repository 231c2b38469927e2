export interface Timers {
  setTimeout(task: () => void, milliseconds: number): unknown
  clearTimeout(handle: unknown): void
}

export const REAL_TIMERS: Timers = {
  setTimeout: (task, milliseconds) => setTimeout(task, milliseconds),
  clearTimeout: (handle) => clearTimeout(handle as number),
}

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
