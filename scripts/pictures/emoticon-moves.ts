// Motions on the emoji set's canvas of 36 × 36. Each runs from 0 to 1 and ends in the pose that it began with.

export interface Pose {
  x?: number
  y?: number
  turn?: number
  size?: number
  /** Above 1 tall and thin, below 1 flat and wide. */
  stretch?: number
  /** The height of the point that it turns and stretches about; the middle unless given. */
  pivot?: number
  opacity?: number
}

type Move = (time: number) => Pose

const arc = (time: number) => Math.sin(Math.PI * time)
const swings = (time: number, count: number) => Math.sin(2 * Math.PI * count * time)
/** Goes quickly, stays a while, comes back. */
const held = (time: number) => eased(Math.min(1, arc(time) * 1.6))
const eased = (time: number) => time * time * (3 - 2 * time)
const bounces = (time: number, count: number) => Math.abs(swings(time, count / 2))
const FLOOR = 36

export const MOVES = {
  still: () => ({}),
  hop: (t) => ({ y: -3.5 * bounces(t, 2), stretch: 1 + 0.1 * held(t) * (bounces(t, 2) - 0.9), pivot: FLOOR }),
  laugh: (t) => ({ y: -2 * bounces(t, 5) * held(t), turn: -11 * held(t) }),
  nod: (t) => ({ y: 1.5 * bounces(t, 3), stretch: 1 - 0.1 * bounces(t, 3), pivot: 26 }),
  shake: (t) => ({ x: 2.6 * swings(t, 3) * held(t), turn: 7 * swings(t, 3) * held(t) }),
  tremble: (t) => ({ x: 1.2 * swings(t, 7) * held(t), size: 1 + 0.06 * held(t) }),
  wave: (t) => ({ turn: 15 * swings(t, 3) * held(t), size: 1 - 0.08 * held(t), pivot: 27 }),
  sway: (t) => ({ turn: 11 * swings(t, 1), pivot: 22 }),
  dance: (t) => ({ turn: 11 * swings(t, 2), y: -2.5 * bounces(t, 4), pivot: 24 }),
  tilt: (t) => ({ turn: -16 * held(t) }),
  sip: (t) => ({ turn: -24 * held(t), y: -2 * held(t), size: 1 - 0.08 * held(t) }),
  spin: (t) => ({ turn: 360 * eased(t), size: 1 - 0.12 * arc(t) }),
  shine: (t) => ({ turn: 90 * t, size: 1 + 0.04 * swings(t, 1) }),
  roll: (t) => ({ turn: 360 * t, y: -3 * bounces(t, 2) }),
  rock: (t) => ({ turn: 38 * swings(t, 2) * held(t), x: 2 * swings(t, 2) * held(t) }),
  beat: (t) => ({ size: 1 + 0.13 * bounces(Math.min(1, t * 1.5), 2) }),
  swell: (t) => ({ size: 1 + 0.1 * held(t), y: -held(t) }),
  yawn: (t) => ({ stretch: 1 + 0.1 * held(t), turn: -7 * held(t), pivot: 32 }),
  sink: (t) => ({ stretch: 1 - 0.06 * held(t), turn: 5 * held(t), pivot: FLOOR - 6, y: held(t) }),
  float: (t) => ({ y: -3.5 * arc(t) ** 2, turn: 4 * swings(t, 1) }),
  strike: (t) => ({ size: t < 0.6 ? 1 - 0.3 * eased(t / 0.6) : 1 + 0.15 * arc((t - 0.6) / 0.4) }),
  clap: (t) => ({ size: 1 - 0.16 * bounces(t, 4), turn: -8 * bounces(t, 4) }),
  vanish: (t) => ({ size: 1 - held(t), turn: -180 * held(t) }),
} satisfies Record<string, Move>

const fading = (time: number) => Math.min(1, arc(time) * 2.5)

/** For a second, small emoji beside the first. Places count from the middle of the canvas. */
export const ASIDES = {
  rises: (t) => ({ x: 12 + 1.5 * swings(t, 1.5), y: 4 - 18 * t, size: 0.25 + 0.2 * t, opacity: fading(t) }),
  falls: (t) => ({ x: 13, y: -12 + 22 * t * t, size: 0.36, opacity: fading(t) }),
  pops: (t) => ({ x: 11, y: -13, size: 0.48 * held(t), turn: 12 * swings(t, 2) }),
  puffs: (t) => ({ x: 6 + 7 * t, y: 10, size: 0.25 + 0.2 * t, opacity: fading(t) }),
} satisfies Record<string, Move>
