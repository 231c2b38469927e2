import { type FocusEvent, type KeyboardEvent, useId, useState } from 'react'
import { optionId } from '../forms/option-list'
import { runKeyAction } from '../keyboard'
import { useEscapeToClose } from '../layers/escape-stack'

/** A screen reader moves the focus before it presses an entry. */
const CLOSE_AFTER_BLUR_MS = 120

interface SuggestionOptions<Item> {
  /** The list is open while there are any. */
  items: readonly Item[]
  /** The highlight starts again whenever this changes. */
  query: string
  /** `false` leaves Enter to the field until an arrow key has chosen an entry. */
  highlightsFirst?: boolean
  onPick(item: Item): void
  onClose(): void
}

export type Suggestions<Item> = ReturnType<typeof useSuggestions<Item>>

/** A list that is worked from a field, which keeps the focus. */
export function useSuggestions<Item>(options: SuggestionOptions<Item>) {
  const { items, highlightsFirst = true, onPick, onClose } = options
  const id = useId()
  const open = items.length > 0
  const query = open ? options.query : null
  const first = { query, index: highlightsFirst ? 0 : -1 }
  const [highlight, setHighlight] = useState(first)
  if (highlight.query !== query) setHighlight(first)
  useEscapeToClose(onClose, open)

  const active = Math.min(highlight.index, items.length - 1)
  const activeItem = items[active]
  const setActive = (index: number) => setHighlight({ query, index })

  /** Whether the list took the key. */
  function handleKey(event: KeyboardEvent | globalThis.KeyboardEvent): boolean {
    if (!open) return false
    const pick = activeItem === undefined ? undefined : () => onPick(activeItem)
    runKeyAction(event, {
      ArrowDown: () => setActive((active + 1) % items.length),
      ArrowUp: () => setActive((active > 0 ? active : items.length) - 1),
      Enter: event.shiftKey ? undefined : pick,
      Tab: pick,
    })
    return event.defaultPrevented
  }

  function handleBlur({ target }: FocusEvent) {
    setTimeout(() => document.activeElement === target || onClose(), CLOSE_AFTER_BLUR_MS)
  }

  const fieldAria = {
    'aria-autocomplete': 'list',
    'aria-haspopup': 'listbox',
    'aria-controls': open ? id : undefined,
    'aria-activedescendant': active >= 0 ? optionId(id, active) : undefined,
  } as const

  return { id, open, items, active, setActive, pick: onPick, handleKey, handleBlur, fieldAria }
}
