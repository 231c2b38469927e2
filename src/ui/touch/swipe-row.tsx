import { type MouseEvent, type PointerEvent, type ReactNode, useCallback, useRef, useState } from 'react'
import { hapticLight, hapticSelection } from '@/core/device/haptics'
import { clamp } from '@/core/rules/values'
import { joinClassNames } from '../class-names'
import { MOVE_TOLERANCE_PX, SWIPE_ACTION_WIDTH, SWIPE_OPEN_FRACTION } from './constants'
import { createMotionValue, type Spring } from './motion-value'
import './swipe-row.css'

const SPRING: Spring = { stiffness: 380, damping: 36, mass: 0.8 }
const OVERSHOOT = 0.06

export interface SwipeAction {
  label: string
  icon?: ReactNode
  tone?: 'blue' | 'gray' | 'gold' | 'red'
  onSelect?(): void
}

interface SwipeRowProps {
  actions: SwipeAction[]
  className?: string
  children: ReactNode
}

/** A row that slides to the left and uncovers its actions. */
export function SwipeRow({ actions, className, children }: SwipeRowProps) {
  const { isOpen, close, ref, handlers } = useSwipe(-SWIPE_ACTION_WIDTH * actions.length)
  return (
    <div ref={ref} className={joinClassNames('kv-swipe', className)}>
      <div className="kv-swipe-actions" inert={!isOpen}>
        {actions.map(({ label, icon, tone, onSelect }) => (
          <button
            key={label}
            type="button"
            data-tone={tone}
            style={{ width: SWIPE_ACTION_WIDTH }}
            onClick={() => {
              void hapticLight()
              onSelect?.()
              close()
            }}
          >
            {icon}
            {label}
          </button>
        ))}
      </div>
      <div className="kv-swipe-content" {...handlers}>
        {children}
        {isOpen && <div className="kv-swipe-cover" />}
      </div>
    </div>
  )
}

interface Drag {
  x: number
  y: number
  sideways: boolean
  opens: boolean
}

function useSwipe(openOffset: number) {
  const [offset] = useState(createMotionValue)
  const [isOpen, setOpen] = useState(false)
  const drag = useRef<Drag | null>(null)
  // The click that ends a drag, or the press that closed the row, would otherwise also be a tap on the content.
  const spent = useRef(false)

  // The open row follows its actions when one of them comes or goes.
  const ref = useCallback(
    (row: HTMLElement | null) => {
      if (!row) return
      const rest = isOpen ? openOffset : 0
      if (!drag.current?.sideways && offset.get() !== rest) void offset.springTo(rest, SPRING)
      const stopMoving = offset.follow((x) => {
        row.style.setProperty('--swiped', `${x}px`)
        row.toggleAttribute('data-swiped', x < 0)
      })
      // Chromium takes a quick swipe for a fling, and would spend the next tap on stopping it.
      const claim = (event: TouchEvent) => drag.current?.sideways && event.cancelable && event.preventDefault()
      row.addEventListener('touchmove', claim, { passive: false })
      return () => {
        stopMoving()
        row.removeEventListener('touchmove', claim)
      }
    },
    [offset, isOpen, openOffset],
  )

  function onPointerDown({ isPrimary, button, clientX: x, clientY: y }: PointerEvent) {
    if (!isPrimary || button !== 0) return
    spent.current = isOpen
    drag.current = isOpen ? null : { x, y, sideways: false, opens: false }
    setOpen(false)
  }

  function onPointerMove({ currentTarget, pointerId, isPrimary, buttons, clientX, clientY }: PointerEvent) {
    const moving = drag.current
    if (!moving || !isPrimary || !buttons) return
    const [dx, dy] = [clientX - moving.x, clientY - moving.y]
    if (!moving.sideways) {
      // Inert: a long press has opened its sheet under the same finger.
      if (Math.abs(dx) <= Math.max(MOVE_TOLERANCE_PX, Math.abs(dy)) || currentTarget.closest('[inert]')) return
      moving.sideways = spent.current = true
      currentTarget.setPointerCapture(pointerId)
    }
    const within = clamp(dx, openOffset, 0)
    offset.set(within + (dx - within) * OVERSHOOT)
    const opens = dx < openOffset * SWIPE_OPEN_FRACTION
    if (opens !== moving.opens) void hapticSelection()
    moving.opens = opens
  }

  function release() {
    const ended = drag.current
    drag.current = null
    if (ended?.opens) setOpen(true)
    else if (ended?.sideways) void offset.springTo(0, SPRING)
  }

  function onClickCapture(event: MouseEvent) {
    // A key's click has no press before it, and counts no presses.
    if (spent.current && event.detail > 0) event.stopPropagation()
    spent.current = false
  }

  const handlers = { onPointerDown, onPointerMove, onPointerUp: release, onPointerCancel: release, onClickCapture }
  return { isOpen, close: () => setOpen(false), ref, handlers }
}
