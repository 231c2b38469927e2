import { type ReactNode, useLayoutEffect, useRef, type WheelEvent } from 'react'
import { joinClassNames } from './class-names'
import { cssVars } from './css-vars'
import { chooseByArrowKeys } from './keyboard'
import { centreInRow } from './reveal'

export interface Choice<Key extends string> {
  key: Key
  label: ReactNode
  /** Drawn after the label: how many rows a filter would leave, or a badge. */
  count?: ReactNode
  /** The hint under the pointer. */
  title?: string
  /** Tints a chip while it is chosen. */
  color?: string
  /** Begins a new group of chips: a dot stands before it. */
  separated?: boolean
}

interface ChoicesProps<Key extends string> {
  label: string
  choices: readonly Choice<Key>[]
  value: Key
  onChange: (key: Key) => void
  className?: string
}

/** One of a few, in a head, a toolbar or a form. */
export function Segments<Key extends string>(props: ChoicesProps<Key>) {
  return <Choices {...props} className={joinClassNames('kv-segments', props.className)} />
}

/** Filters over a list. */
export function FilterChips<Key extends string>(props: ChoicesProps<Key>) {
  return <Choices {...props} className={joinClassNames('kv-chips', props.className)} buttonClass="kv-chip" />
}

// Chips run on past the edge without a scroll bar, and most mice have no sideways wheel.
function scrollSideways({ currentTarget, deltaX, deltaY }: WheelEvent) {
  if (!deltaX) currentTarget.scrollLeft += deltaY
}

/** One tab stop; the arrow keys choose. */
function Choices<Key extends string>(props: ChoicesProps<Key> & { buttonClass?: string }) {
  const { label, choices, value, onChange, className, buttonClass } = props
  const chosen = choices.findIndex(({ key }) => key === value)
  const row = useRef<HTMLDivElement>(null)
  // The row grows as its counts arrive, which could push the chosen one past the edge again.
  const width = choices.map(({ count }) => (typeof count === 'number' ? String(count).length : 0)).join()
  // biome-ignore lint/correctness/useExhaustiveDependencies: each is a reason to look again
  useLayoutEffect(() => centreInRow(row.current?.children[chosen]), [chosen, width])

  return (
    <div ref={row} role="toolbar" aria-label={label} className={className} onWheel={scrollSideways}>
      {choices.map(({ key, label, count, title, color, separated }, index) => (
        <button
          key={key}
          type="button"
          className={buttonClass}
          title={title}
          style={color ? cssVars({ tint: color }) : undefined}
          data-separated={separated || undefined}
          aria-pressed={index === chosen}
          tabIndex={index === Math.max(chosen, 0) ? 0 : -1}
          onClick={() => onChange(key)}
          onKeyDown={chooseByArrowKeys}
        >
          {label}
          {count !== undefined && <small>{count}</small>}
        </button>
      ))}
    </div>
  )
}
