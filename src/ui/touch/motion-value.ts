import { prefersReducedMotion } from '@/core/device/motion'
import { createSignal } from '@/core/signal'

export interface Spring {
  stiffness: number
  damping: number
  mass: number
}

export type MotionValue = ReturnType<typeof createMotionValue>

const STEP_S = 0.001
const LONGEST_FRAME_S = 0.064

/** A number that follows a finger or a spring, frame by frame, without drawing any component again. */
export function createMotionValue(value = 0) {
  const changes = createSignal<number>('motion')
  let cancelSpring: (() => void) | undefined

  function stop() {
    cancelSpring?.()
    cancelSpring = undefined
  }

  function show(next: number) {
    value = next
    changes.emit(value)
  }

  function set(next: number) {
    stop()
    show(next)
  }

  /** Settles with true at rest, or with false when something else took over. Velocity is in units a second. */
  function springTo(target: number, { stiffness, damping, mass }: Spring, velocity = 0): Promise<boolean> {
    stop()
    if (prefersReducedMotion()) {
      show(target)
      return Promise.resolve(true)
    }
    return new Promise((resolve) => {
      let last = performance.now()
      let frame = requestAnimationFrame(function step() {
        const now = performance.now()
        let position = value
        for (let left = Math.min((now - last) / 1000, LONGEST_FRAME_S); left > 0; left -= STEP_S) {
          velocity += ((stiffness * (target - position) - damping * velocity) / mass) * STEP_S
          position += velocity * STEP_S
        }
        last = now
        const resting = Math.abs(target - position) < 0.5 && Math.abs(velocity) < 10
        if (resting) resolve(true)
        else frame = requestAnimationFrame(step)
        show(resting ? target : position)
      })
      cancelSpring = () => {
        cancelAnimationFrame(frame)
        resolve(false)
      }
    })
  }

  /** Calls the listener now and on every change, until the returned function is called. */
  function follow(listener: (value: number) => void) {
    listener(value)
    return changes.on(listener)
  }

  return { get: () => value, set, stop, springTo, follow }
}
