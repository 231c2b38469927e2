import { type PointerEvent, useRef, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { readStored, writeStored } from '@/core/storage'
import { runKeyAction } from './keyboard'

const KEY_STEP_PX = 16

export interface PaneWidth {
  width: number
  min: number
  max: number
  setWidth: (width: number) => void
}

/** The width of a side pane, which the device remembers under `key`. */
export function usePaneWidth(key: string, defaultWidth: number, { min = 220, max = 560 } = {}): PaneWidth {
  const clamp = (width: number) => Math.max(min, Math.min(max, Math.round(width)))
  const [chosen, setChosen] = useState<Record<string, number>>({})
  const stored = () => {
    const width = Number(readStored(key)?.trim() || Number.NaN)
    return Number.isFinite(width) ? clamp(width) : defaultWidth
  }

  function setWidth(wanted: number) {
    const width = clamp(wanted)
    setChosen({ [key]: width })
    writeStored(key, String(width))
  }

  return { width: chosen[key] ?? stored(), min, max, setWidth }
}

interface ResizeHandleProps extends PaneWidth {
  /** At the left edge the pane grows leftwards; the pane's own styles put the handle there. */
  edge?: 'left' | 'right'
  label?: string
}

/** Lies over the right edge of a positioned pane: `<ResizeHandle {...usePaneWidth(…)} />`. */
export function ResizeHandle({ width, min, max, setWidth, edge = 'right', label }: ResizeHandleProps) {
  const t = useTranslate()
  const grip = useRef(0)
  const outwards = edge === 'right' ? 1 : -1

  // While the handle holds the pointer, its cursor stays, nothing is selected, and a release anywhere ends the drag.
  function onResizeStart(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0) return
    event.preventDefault()
    event.currentTarget.setPointerCapture(event.pointerId)
    grip.current = outwards * event.clientX - width
  }

  const keys = {
    ArrowLeft: () => setWidth(width - outwards * KEY_STEP_PX),
    ArrowRight: () => setWidth(width + outwards * KEY_STEP_PX),
    Home: () => setWidth(min),
    End: () => setWidth(max),
  }

  return (
    <hr
      className="kv-grip"
      tabIndex={0}
      aria-label={label ?? t('pane.resize')}
      aria-orientation="vertical"
      aria-valuenow={width}
      aria-valuemin={min}
      aria-valuemax={max}
      onKeyDown={(event) => runKeyAction(event, keys)}
      onPointerDown={onResizeStart}
      onPointerMove={({ currentTarget, pointerId, clientX }) => {
        if (currentTarget.hasPointerCapture(pointerId)) setWidth(outwards * clientX - grip.current)
      }}
    />
  )
}
