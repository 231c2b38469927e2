// One Escape, or one press of the phone's back button, closes one layer: the one drawn last.
import { useEffect, useMemo } from 'react'
import { hasUnsaved } from '@/core/device/unsaved'
import { HARDWARE_BACK_EVENT } from '@/core/device/window-events'
import { isImeComposing } from '../keyboard'
import { useLatest } from '../use-latest'

type ClosingKey = 'escape' | 'back'
/** Closes the layer, or answers 'pass' to leave this key to what lies beneath. */
type Close = (key: ClosingKey) => unknown

const stack: { id: number; close: Close }[] = []
let lastId = 0

export const nextLayerId = () => ++lastId

/** Whether a layer took the key. */
const closeTopmost = (key: ClosingKey) => stack.findLast(({ close }) => close(key) !== 'pass') !== undefined

function handleEscape(event: KeyboardEvent) {
  // A key that is held down would otherwise tear through the whole stack.
  if (event.key === 'Escape' && !event.repeat && !isImeComposing(event)) closeTopmost('escape')
}

function handleHardwareBack(event: Event) {
  if (!event.defaultPrevented && closeTopmost('back')) event.preventDefault()
}

function register(id: number, close: Close): () => void {
  const entry = { id, close }
  stack.push(entry)
  // Effects run children first and may run again, so only the ids tell the order of drawing.
  stack.sort((a, b) => a.id - b.id)
  window.addEventListener('keydown', handleEscape)
  window.addEventListener(HARDWARE_BACK_EVENT, handleHardwareBack)
  return () => void stack.splice(stack.indexOf(entry), 1)
}

/** Whether the key leaves the layer open, since something in it would be lost, and shows the way out instead. */
export function showWayOut(layer: Element | null | undefined): boolean {
  const wayOut = layer?.querySelector<HTMLElement>('[data-way-out]')
  if (!wayOut || wayOut === document.activeElement || !hasUnsaved(layer)) return false
  wayOut.focus()
  return true
}

/** A component that stays drawn while it is closed passes `open`; each opening puts it on top. */
export function useEscapeToClose(onClose: Close, open = true): void {
  const close = useLatest(onClose)
  const id = useMemo(() => (open ? nextLayerId() : null), [open])
  useEffect(() => (id === null ? undefined : register(id, (key) => close.current(key))), [id, close])
}
