import { type ReactNode, useEffect, useRef, useState } from 'react'
import { hapticSelection } from '@/core/device/haptics'
import { useTranslate } from '@/core/i18n'
import { Spinner } from '../button'
import { joinClassNames } from '../class-names'
import { IconArrowDown } from '../icons'
import { useLatest } from '../use-latest'
import { PULL_REFRESH_MAX, PULL_REFRESH_THRESHOLD } from './constants'
import { createMotionValue, type MotionValue, type Spring } from './motion-value'
import './pull-to-refresh.css'

const PULL_START_PX = 4
const HOLD_SPRING: Spring = { stiffness: 280, damping: 18, mass: 0.8 }
const RETURN_SPRING: Spring = { stiffness: 380, damping: 38, mass: 0.8 }

/** The content follows the finger up to the threshold, and resists beyond it. */
function pullOffset(distance: number): number {
  const beyond = distance - PULL_REFRESH_THRESHOLD
  if (beyond < 0) return Math.max(0, distance)
  return Math.min(PULL_REFRESH_MAX, PULL_REFRESH_THRESHOLD + 10 * Math.sqrt(beyond))
}

interface PullToRefreshProps {
  onRefresh(): Promise<unknown>
  /** Receives the element that scrolls, for a virtual list inside it. */
  onScroller?(scroller: HTMLDivElement | null): void
  className?: string
  children: ReactNode
}

export function PullToRefresh({ onRefresh, onScroller, className, children }: PullToRefreshProps) {
  const t = useTranslate()
  const frame = useRef<HTMLDivElement>(null)
  const [refreshing, setRefreshing] = useState(false)
  const refresh = useLatest(onRefresh)

  useEffect(() => {
    const element = frame.current
    const scroller = element?.lastElementChild
    if (!element || !(scroller instanceof HTMLElement)) return
    const offset = createMotionValue()
    offset.follow((y) => {
      element.style.setProperty('--pulled', String(y))
      element.toggleAttribute('data-pulled', y !== 0)
    })
    return listenForPull(scroller, offset, async () => {
      setRefreshing(true)
      await refresh.current().catch((error) => console.warn('[pull-to-refresh] onRefresh failed', error))
      setRefreshing(false)
    })
  }, [refresh])

  return (
    <div ref={frame} className={joinClassNames('kv-pull', className)}>
      <span className="kv-pull-badge" role="status">
        {refreshing ? <Spinner /> : <IconArrowDown />}
        <span className="kv-sr">{refreshing && t('common.loading')}</span>
      </span>
      <div ref={onScroller} className="kv-pull-scroller">
        {children}
      </div>
    </div>
  )
}

function listenForPull(scroller: HTMLElement, offset: MotionValue, refresh: () => Promise<void>): () => void {
  let pull: { x: number; y: number; began: boolean; armed: boolean } | undefined
  let refreshing = false

  function start({ touches }: TouchEvent) {
    const touch = touches[0]
    if (!touch || touches.length > 1 || refreshing) return
    pull = scroller.scrollTop > 0 ? undefined : { x: touch.clientX, y: touch.clientY, began: false, armed: false }
  }

  function move(event: TouchEvent) {
    const touch = event.touches[0]
    if (!pull || !touch) return
    const distance = touch.clientY - pull.y
    // A sideways gesture belongs to a row or a strip inside, however it drifts afterwards.
    if (!pull.began && Math.abs(touch.clientX - pull.x) > Math.max(PULL_START_PX, Math.abs(distance))) pull = undefined
    if (!pull || (!pull.began && distance <= PULL_START_PX)) return
    if (event.cancelable) event.preventDefault()
    offset.set(pullOffset(distance))
    const armed = offset.get() >= PULL_REFRESH_THRESHOLD
    if (armed !== pull.armed) void hapticSelection()
    pull = { ...pull, began: true, armed }
  }

  async function end() {
    const ended = pull
    pull = undefined
    if (!ended?.began) return
    if (ended.armed) {
      refreshing = true
      void offset.springTo(PULL_REFRESH_THRESHOLD, HOLD_SPRING)
      await refresh()
      refreshing = false
    }
    void offset.springTo(0, RETURN_SPRING)
  }

  const listening = new AbortController()
  const passive = { passive: true, signal: listening.signal }
  scroller.addEventListener('touchstart', start, passive)
  scroller.addEventListener('touchmove', move, { ...passive, passive: false })
  scroller.addEventListener('touchend', end, passive)
  scroller.addEventListener('touchcancel', end, passive)
  return () => listening.abort()
}
