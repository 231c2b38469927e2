import { cssVars } from '../css-vars'
import { AvatarCount, AvatarFace, type AvatarSubject } from './avatar-face'

/** A face's centre and diameter, as shares of the mosaic's size. */
type Place = [cx: number, cy: number, d: number]

const MOST_CELLS = 6
const onRing = (place: number): Place => {
  const angle = ((place * 60 - 90) * Math.PI) / 180
  return [0.5 + 0.34 * Math.cos(angle), 0.5 + 0.34 * Math.sin(angle), 0.4]
}

// biome-ignore format: one layout a line
const GROUP_AVATAR_LAYOUTS: Record<number, Place[]> = {
  2: [[0.3, 0.5, 0.6], [0.7, 0.5, 0.6]],
  3: [[0.5, 0.27, 0.54], [0.27, 0.71, 0.54], [0.73, 0.71, 0.54]],
  4: [[0.275, 0.275, 0.5], [0.725, 0.275, 0.5], [0.275, 0.725, 0.5], [0.725, 0.725, 0.5]],
  5: [[0.5, 0.2, 0.42], [0.22, 0.45, 0.42], [0.78, 0.45, 0.42], [0.32, 0.78, 0.42], [0.68, 0.78, 0.42]],
  6: [0, 1, 2, 3, 4, 5].map(onRing),
}

interface GroupAvatarProps {
  ps: readonly AvatarSubject[]
  size?: number
  ringColor?: string
  showStatusOnSingle?: boolean
}

/** The members' faces as a mosaic. Screen readers pass it by: the group's title stands beside it. */
export function GroupAvatar({ ps, size = 44, ringColor, showStatusOnSingle = true }: GroupAvatarProps) {
  const [first] = ps
  if (!first) return <AvatarCount size={size} />
  const layout = GROUP_AVATAR_LAYOUTS[Math.min(ps.length, MOST_CELLS)]
  if (!layout) {
    const light = showStatusOnSingle ? (first.status ?? 'resting') : undefined
    return <AvatarFace p={first} size={size} ringColor={ringColor} light={light} aria-hidden />
  }

  const faces = ps.length > MOST_CELLS ? ps.slice(0, MOST_CELLS - 1) : ps
  return (
    <span className="kv-group" style={cssVars({ s: `${size}px`, ring: ringColor })} aria-hidden>
      {layout.map(([cx, cy, d], place) => {
        const p = faces[place]
        const cell = { size: d * size, style: { left: cx * size, top: cy * size } }
        if (p) return <AvatarFace key={p.id} p={p} {...cell} />
        return (
          <AvatarCount key="more" {...cell}>
            +{ps.length - faces.length}
          </AvatarCount>
        )
      })}
    </span>
  )
}
