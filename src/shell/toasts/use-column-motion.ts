import { type RefObject, useLayoutEffect, useRef } from 'react'
import { prefersReducedMotion } from '@/core/device/motion'

const SETTLE = 'cubic-bezier(.2, 0, 0, 1)'
const LEAVE = 'cubic-bezier(.4, 0, 1, 1)'

/** React has let go of the card, so it can fade where it stood while the others close the gap. */
function fadeOut(card: HTMLElement, column: HTMLElement, top: number): void {
  card.inert = true
  Object.assign(card.style, { position: 'absolute', top: `${top}px`, right: '0' })
  column.append(card)
  const fading = card.animate({ opacity: 0, translate: '16px' }, { duration: 160, easing: LEAVE })
  fading.onfinish = () => card.remove()
}

/** After each drawing, the column's new cards slide in, the others move to their places, and those that went fade. */
export function useColumnMotion(ref: RefObject<HTMLElement | null>): void {
  const lastTops = useRef(new Map<HTMLElement, number>())
  useLayoutEffect(() => {
    const column = ref.current
    if (!column || prefersReducedMotion()) return
    const cards = column.querySelectorAll<HTMLElement>(':scope > :not([inert])')
    const tops = new Map(Array.from(cards, (card) => [card, card.offsetTop]))
    for (const [card, top] of tops) {
      const from = lastTops.current.get(card)
      if (from === undefined)
        card.animate({ opacity: [0, 1], translate: ['12px', '0'] }, { duration: 180, easing: SETTLE })
      else if (from !== top) card.animate({ translate: [`0 ${from - top}px`, '0'] }, { duration: 220, easing: SETTLE })
    }
    for (const [card, top] of lastTops.current) if (!tops.has(card)) fadeOut(card, column, top)
    lastTops.current = tops
  })
}
