import { type FocusEvent, type KeyboardEvent, type RefObject, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { runKeyAction } from '@/ui/keyboard'
import { tabStopsIn } from '@/ui/layers/focus'

/** Rows by their place in the list, drawn or not. */
export interface Rows {
  count: number
  keyAt(index: number): string | undefined
  indexOf(key: string | null | undefined): number
  /** The row that lies this many screens below the given one. */
  pageFrom(index: number, screens: number): number
  /** Where the keyboard enters: the given row while it is in sight, else the lowest that is. */
  entryFor(index: number): number
  isBlank(index: number): boolean
  reveal(key: string): void
}

export const rowElement = (list: HTMLElement | null, key: string) =>
  list?.querySelector<HTMLElement>(`[data-row="${CSS.escape(key)}"]`)

const rowAround = (target: Element) => target.closest<HTMLElement>('[data-row]')

/** Wide code and tables take Left and Right for as long as they have more to show that way. */
function scrollsOn(box: HTMLElement, step: number): boolean {
  if (!box.matches('[data-row] div')) return false
  return (step < 0 ? box.scrollLeft : box.scrollWidth - box.clientWidth - box.scrollLeft) > 1
}

/**
 * Makes a list one tab stop. Up, Down, Home, End and the page keys move between its rows; Enter or Right step
 * into a row's controls, along which Left, Right and Tab go. Rows know nothing of this: their controls stay
 * ordinary tab stops, and Tab passes them by because it is handed to the list's two ends.
 */
export function useRowFocus(list: RefObject<HTMLElement | null>, rows: Rows) {
  const [current, setCurrent] = useState<string | null>(null)
  const end = useRef<HTMLElement>(null)
  const wasReachedByKey = useRef(false)

  function goTo(wanted: number, direction: 1 | -1) {
    let index = Math.max(0, Math.min(rows.count - 1, wanted))
    while (rows.isBlank(index)) index += direction
    const key = rows.keyAt(index)
    if (!key) return
    flushSync(() => setCurrent(key))
    rowElement(list.current, key)?.focus({ preventScroll: true })
    rows.reveal(key)
  }

  /** Where Tab itself leaves from. */
  const leave = (backwards: boolean) => (backwards ? list : end).current?.focus({ preventScroll: true })

  function onKeyDown(event: KeyboardEvent) {
    const target = event.target as HTMLElement
    const row = rowAround(target)
    if (event.defaultPrevented || event.altKey || event.metaKey || event.ctrlKey) return
    if (!row && target !== list.current) return
    const stops = row ? [row, ...tabStopsIn(row)] : []
    if (event.key === 'Tab') {
      if (!row || target === row || (target === stops.at(-1) && !event.shiftKey)) leave(event.shiftKey)
      else if (target === stops[1] && event.shiftKey) runKeyAction(event, { Tab: () => row.focus() })
      return
    }
    // Fields and players need the arrows themselves.
    if (event.shiftKey || !target.matches('button, a, article, div:not([contenteditable])')) return
    // Held down, Enter would also press whatever gets the focus by its first press.
    if (event.key === 'Enter' && event.repeat) return event.preventDefault()
    const index = row ? rows.indexOf(row.dataset.row) : rows.entryFor(-1)
    const along = (step: number) =>
      scrollsOn(target, step) ? undefined : () => stops[stops.indexOf(target) + step]?.focus()
    runKeyAction(event, {
      ArrowUp: () => goTo(index - 1, -1),
      ArrowDown: () => goTo(index + 1, 1),
      PageUp: () => goTo(Math.min(index - 1, rows.pageFrom(index, -1)), -1),
      PageDown: () => goTo(Math.max(index + 1, rows.pageFrom(index, 1)), 1),
      Home: () => goTo(0, 1),
      End: () => goTo(rows.count - 1, -1),
      ArrowLeft: along(-1),
      ArrowRight: along(1),
      // Whoever has clicked a message and types on means the composer: each Enter would send a reaction.
      ...(target === row && wasReachedByKey.current && { Enter: along(1) }),
    })
  }

  function onFocus({ target, relatedTarget }: FocusEvent) {
    wasReachedByKey.current = target.matches(':focus-visible')
    const isEnd = target === list.current || target === end.current
    const enters = isEnd && !list.current?.contains(relatedTarget) && target.matches(':focus-visible')
    // React is handling an event, and can't draw the row before that is over.
    if (enters) queueMicrotask(() => goTo(rows.entryFor(rows.indexOf(current)), -1))
  }

  /** React also tells a row of the focus in a dialog that it has opened, which so lasts while the row scrolls away. */
  const rowProps = (key: string) => ({
    'data-row': key,
    'data-current': key === current || undefined,
    tabIndex: -1,
    onFocus: () => setCurrent(key),
  })

  return {
    current,
    rowProps,
    listProps: { tabIndex: 0, onKeyDown, onFocus },
    endProps: { ref: end, tabIndex: 0, onFocus },
  }
}
