// One Escape, or one press of the phone's back button, closes one layer: the one drawn last.
import { useEffect, useMemo } from 'react'
import { HARDWARE_BACK_EVENT } from '@/core/device/window-events'
import { isImeComposing } from '../keyboard'
import { useLatest } from '../use-latest'

const stack: { id: number; close: () => void }[] = []
let lastId = 0

export const nextLayerId = () => ++lastId

function handleEscape(event: KeyboardEvent) {
  // A key that is held down would otherwise tear through the whole stack.
  if (event.key === 'Escape' && !event.repeat && !isImeComposing(event)) stack.at(-1)?.close()
}

function handleHardwareBack(event: Event) {
  const top = stack.at(-1)
  if (!top || event.defaultPrevented) return
  event.preventDefault()
  top.close()
}

function register(id: number, close: () => void): () => void {
  const entry = { id, close }
  stack.push(entry)
  // Effects run children first and may run again, so only the ids tell the order of drawing.
  stack.sort((a, b) => a.id - b.id)
  window.addEventListener('keydown', handleEscape)
  window.addEventListener(HARDWARE_BACK_EVENT, handleHardwareBack)
  return () => void stack.splice(stack.indexOf(entry), 1)
}

/** A component that stays drawn while it is closed passes `open`; each opening puts it on top. */
export function useEscapeToClose(onClose: () => void, open = true): void {
  const close = useLatest(onClose)
  const id = useMemo(() => (open ? nextLayerId() : null), [open])
  useEffect(() => (id === null ? undefined : register(id, () => close.current())), [id, close])
}
