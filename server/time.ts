export const SECOND = 1000
export const MINUTE = 60 * SECOND
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

export const fromNow = (milliseconds: number) => new Date(Date.now() + milliseconds).toISOString()
export const now = () => fromNow(0)
export const hasPassed = (time: string) => time <= now()

export function newestFirst<Item>(items: readonly Item[], timeOf: (item: Item) => string): Item[] {
  return items.toSorted((a, b) => timeOf(b).localeCompare(timeOf(a)))
}

/** Timers that end with the server, and whose faults never end the server. */
export class Timers {
  private readonly running = new Set<NodeJS.Timeout>()
  private stopped = false

  constructor(private readonly onFault: (error: unknown) => void) {}

  after(milliseconds: number, task: () => void): void {
    if (this.stopped) return
    // Node runs a timer of more than 2³¹ ms, some 25 days, at once.
    if (milliseconds > DAY) {
      this.after(DAY, () => this.after(milliseconds - DAY, task))
      return
    }
    const timer = setTimeout(
      () => {
        this.running.delete(timer)
        try {
          task()
        } catch (error) {
          this.onFault(error)
        }
      },
      Math.max(0, milliseconds),
    )
    this.running.add(timer)
  }

  every(milliseconds: number, task: () => void): void {
    this.after(milliseconds, () => {
      this.every(milliseconds, task)
      task()
    })
  }

  /** Never settles once the server has stopped, so that nothing goes on behind it. */
  wait(milliseconds: number): Promise<void> {
    return new Promise((resolve) => this.after(milliseconds, resolve))
  }

  stop(): void {
    this.stopped = true
    for (const timer of this.running) clearTimeout(timer)
  }
}
