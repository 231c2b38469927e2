// In a list the keyboard's focus rests on the list's own row, which stands around the bubble.
import { useCallback, useState } from 'react'

const rowAround = (bubble: Element | null) => bubble?.closest<HTMLElement>('[tabindex]')

/** For a button whose press takes it away: the keyboard would otherwise start again at the top of the page. */
export function leaveFocusWithRow(button: HTMLElement): void {
  if (button.matches(':focus-visible')) rowAround(button.closest('.kv-msg'))?.focus({ preventScroll: true })
}

/** Whether the mouse or the focus has ever come to this bubble. Most only pass by. */
export function useVisited() {
  const [visited, setVisited] = useState(false)
  const watch = useCallback((bubble: HTMLElement | null) => {
    if (!bubble) return
    const row = rowAround(bubble) ?? bubble
    const visit = (event: Event) => setVisited((before) => before || (event as PointerEvent).pointerType !== 'touch')
    row.addEventListener('focusin', visit)
    bubble.addEventListener('pointermove', visit)
    return () => {
      row.removeEventListener('focusin', visit)
      bubble.removeEventListener('pointermove', visit)
    }
  }, [])
  return { visited, ref: visited ? undefined : watch }
}
