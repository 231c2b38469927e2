import { useId } from 'react'
import { joinClassNames } from './class-names'

type Point = readonly [x: number, y: number]

const MOUNTAIN_ART_WIDTH = 640
const MOUNTAIN_ART_HEIGHT = 220

// biome-ignore format: a ridge reads from left to right
const MOUNTAIN_RIDGE_FAR: Point[] = [[0, 150], [70, 128], [120, 140], [190, 96], [240, 118], [300, 62], [350, 96], [400, 78], [450, 104], [510, 70], [570, 98], [640, 84]]
// biome-ignore format: a ridge reads from left to right
const MOUNTAIN_RIDGE_MID: Point[] = [[140, 220], [200, 168], [250, 176], [320, 118], [370, 150], [420, 128], [480, 160], [540, 122], [600, 146], [640, 136]]
// biome-ignore format: a ridge reads from left to right
const MOUNTAIN_RIDGE_NEAR: Point[] = [[280, 220], [350, 176], [400, 186], [470, 146], [520, 172], [580, 156], [640, 170]]

/** The ground below a Catmull-Rom spline through the points. */
function ridgePath(points: readonly Point[], width: number, height: number): string {
  const control = (at: Point, from: Point, to: Point) =>
    `${(at[0] + (to[0] - from[0]) / 6).toFixed(1)},${(at[1] + (to[1] - from[1]) / 6).toFixed(1)}`
  const outline = points.map((to, index) => {
    const from = points[index - 1]
    if (!from) return `L${to}`
    return `C${control(from, points[index - 2] ?? from, to)} ${control(to, points[index + 1] ?? to, from)} ${to}`
  })
  return `M0,${height} ${outline.join(' ')} L${width},${height} Z`
}

type Stop = [offset: number, token: string, opacity: number]

const GRADIENTS: Record<string, Stop[]> = {
  far: [
    [0, 'mountain-2', 0.75],
    [1, 'mountain-1', 0.2],
  ],
  mid: [
    [0, 'mountain-3', 0.85],
    [1, 'mountain-2', 0.3],
  ],
  near: [
    [0, 'mountain-3', 1],
    [1, 'mountain-3', 0.45],
  ],
  mist: [
    [0, 'mist', 0],
    [0.55, 'mist', 0.9],
    [1, 'mist', 0],
  ],
}

const ridge = (points: Point[]) => ridgePath(points, MOUNTAIN_ART_WIDTH, MOUNTAIN_ART_HEIGHT)

interface MountainArtProps {
  className?: string
  /** The share of their width from which the ridges fade in from the left. */
  fadeFrom?: number
  /** Shrinks to a low box, which otherwise cuts the peaks off. */
  whole?: boolean
}

/** Three ridges in mist. */
export function MountainArt({ className, fadeFrom = 0.18, whole }: MountainArtProps) {
  const id = useId()
  const paint = (name: string) => `url(#${id}${name})`
  return (
    <svg
      className={joinClassNames('kv-landscape', className)}
      viewBox={`0 0 ${MOUNTAIN_ART_WIDTH} ${MOUNTAIN_ART_HEIGHT}`}
      preserveAspectRatio={whole ? 'xMaxYMax meet' : 'xMaxYMax slice'}
      aria-hidden="true"
    >
      {Object.entries(GRADIENTS).map(([name, stops]) => (
        <linearGradient key={name} id={id + name} x2="0" y2="1">
          {stops.map(([offset, token, opacity]) => (
            <stop key={offset} offset={offset} stopColor={`var(--kv-${token})`} stopOpacity={opacity} />
          ))}
        </linearGradient>
      ))}
      <mask id={`${id}mask`}>
        <linearGradient id={`${id}fade`}>
          <stop offset={fadeFrom} stopColor="black" />
          <stop offset={Math.min(1, fadeFrom + 0.35)} stopColor="white" />
        </linearGradient>
        <rect width={MOUNTAIN_ART_WIDTH} height={MOUNTAIN_ART_HEIGHT} fill={paint('fade')} />
      </mask>
      <g mask={paint('mask')}>
        <circle cx="548" cy="52" r="26" fill="var(--kv-mountain-1)" fillOpacity="0.55" />
        <path d={ridge(MOUNTAIN_RIDGE_FAR)} fill={paint('far')} />
        <rect y="128" width={MOUNTAIN_ART_WIDTH} height="44" fill={paint('mist')} />
        <path d={ridge(MOUNTAIN_RIDGE_MID)} fill={paint('mid')} />
        <rect y="172" width={MOUNTAIN_ART_WIDTH} height="36" fill={paint('mist')} fillOpacity="0.8" />
        <path d={ridge(MOUNTAIN_RIDGE_NEAR)} fill={paint('near')} />
      </g>
    </svg>
  )
}
