import { type KeyboardEvent, useId, useState } from 'react'
import { IS_COARSE_POINTER } from '@/core/device/screen'
import { usePlaceState } from '@/core/navigation/place'
import { clamp } from '@/core/rules/values'
import { useQuickEnter, useSearch } from '@/core/search'
import { runKeyAction } from '@/ui/keyboard'
import { openSearchTarget, targetsOf } from './search-targets'

export type SearchView = ReturnType<typeof useConversationSearch>['view']

/** The search above the list: what its field needs, and what its results need. The focus never leaves the field. */
export function useConversationSearch(onChosen?: () => void) {
  const listId = useId()
  const [text, setText] = usePlaceState('chats.search', '')
  const search = useSearch(text)
  const { query, results, loading } = search
  const targets = results ? targetsOf(results) : []
  // Held with the results that it counts in, so that new ones begin at the top.
  const [selection, setSelection] = useState({ results, index: 0 })
  const selectedIndex = selection.results === results ? selection.index : 0
  const onSelect = (index: number) => setSelection({ results, index: clamp(index, 0, targets.length - 1) })
  const onClose = () => setText('')
  function onOpened() {
    onClose()
    onChosen?.()
    // Another chat's composer takes the focus as it comes; that of the open one is already there. On a touch screen it
    // would raise the keyboard.
    if (!IS_COARSE_POINTER) document.querySelector<HTMLElement>('.kv-chat-pane .rich-input')?.focus()
  }
  const onOpen = (index: number) => openSearchTarget(targets[index], onOpened)
  const enter = useQuickEnter(search, () => onOpen(selectedIndex))

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const next = () => onSelect(selectedIndex + 1)
    const previous = () => onSelect(selectedIndex - 1)
    const moves = { ArrowDown: next, ArrowUp: previous, ...(event.ctrlKey && { n: next, p: previous }) }
    runKeyAction(event, {
      ...(targets.length > 0 && moves),
      ...(query && { Enter: () => enter(event) }),
      Escape() {
        // This press is used up: an open side panel stays.
        event.stopPropagation()
        onClose()
        event.currentTarget.blur()
      },
    })
  }

  const expanded = targets.length > 0
  return {
    view: { listId, query, results, loading, selectedIndex, onSelect, onOpen, onClose },
    field: {
      value: text,
      onValueChange: setText,
      onKeyDown,
      role: 'combobox',
      'aria-expanded': expanded,
      'aria-controls': expanded ? listId : undefined,
      'aria-activedescendant': expanded ? `${listId}-${selectedIndex}` : undefined,
    },
  }
}
