import { clamp } from './rules/values'

export const BACKOFF_DELAYS_MS: readonly number[] = [2000, 3000, 5000, 8000, 13_000, 20_000, 30_000]

export interface Timers {
  setTimeout(callback: () => void, milliseconds: number): unknown
  clearTimeout(handle: unknown): void
}

export const REAL_TIMERS: Timers = {
  setTimeout: (callback, milliseconds) => setTimeout(callback, milliseconds),
  clearTimeout: (handle) => clearTimeout(handle as number),
}

/** The last delay repeats. */
const backoffDelay = (attempt: number, delays = BACKOFF_DELAYS_MS): number =>
  delays[clamp(attempt, 0, delays.length - 1)] ?? 0

interface PollerOptions {
  run(): Promise<'stop' | 'continue'>
  timers?: Timers
  delays?: readonly number[]
  visible?: boolean
}

/** Runs a step after growing delays until it says "stop", and pauses while the page is hidden. */
export function BackoffPoller({ run, timers = REAL_TIMERS, delays, visible = true }: PollerOptions) {
  let attempt = 0
  let generation = 0
  let running = false
  let inFlight = false
  let timer: unknown

  function schedule() {
    timers.clearTimeout(timer)
    if (running && visible && !inFlight) timer = timers.setTimeout(tick, backoffDelay(attempt, delays))
  }

  async function tick() {
    if (!running || inFlight) return
    const started = generation
    inFlight = true
    let verdict = 'continue'
    try {
      verdict = await run()
    } catch {}
    if (started !== generation) return
    inFlight = false
    running = verdict !== 'stop'
    attempt += 1
    schedule()
  }

  function restart(shouldRun: boolean) {
    generation += 1
    running = shouldRun
    inFlight = false
    attempt = 0
    schedule()
  }

  return {
    start: () => restart(true),
    stop: () => restart(false),
    setVisible(isVisible: boolean) {
      if (isVisible === visible) return
      visible = isVisible
      timers.clearTimeout(timer)
      if (visible) void tick()
    },
    get running() {
      return running
    },
  }
}
