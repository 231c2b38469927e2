import { type FocusEvent, type KeyboardEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { runKeyAction } from '@/ui/keyboard'
import type { ConversationListItem } from './list-items'

const PAGE_STEP = 8

/**
 * Makes the list one tab stop, with the arrow keys inside. What can be reached carries its key in `data-stop`;
 * the item at `index` must stay drawn when it scrolls out of sight, or the focus would go with it.
 */
export function useListCursor(items: ConversationListItem[], selectedId: string | null) {
  const [focusedKey, setFocusedKey] = useState<string>()
  const stops = items.filter(({ kind }) => kind === 'row' || kind === 'archived-toggle')
  const stopOf = (wanted?: string | null) => stops.find(({ key }) => key === wanted)
  const cursor = stopOf(focusedKey) ?? stopOf(selectedId) ?? stops[0]

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const list = event.currentTarget
    const moveBy = (steps: number) => () => {
      if (!cursor) return
      const target = stops[stops.indexOf(cursor) + steps] ?? stops.at(steps > 0 ? -1 : 0)
      flushSync(() => setFocusedKey(target?.key))
      const element = list.querySelector<HTMLElement>('[data-stop][tabindex="0"]')
      // An item that was only just drawn is hidden until it has been measured, and can't take the focus.
      element?.style.setProperty('visibility', 'visible')
      element?.focus({ preventScroll: true })
      element?.scrollIntoView({ block: 'nearest' })
    }
    runKeyAction(event, {
      ArrowDown: moveBy(1),
      ArrowUp: moveBy(-1),
      PageDown: moveBy(PAGE_STEP),
      PageUp: moveBy(-PAGE_STEP),
      End: moveBy(stops.length),
      Home: moveBy(-stops.length),
    })
  }

  const onFocus = ({ target }: FocusEvent<HTMLElement>) => setFocusedKey(target.dataset.stop)

  return { key: cursor?.key, index: cursor && items.indexOf(cursor), handlers: { onKeyDown, onFocus } }
}
