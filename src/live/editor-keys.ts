import { type KeyboardEvent, useLayoutEffect, useRef } from 'react'
import { isImeComposing } from '@/ui/keyboard'
import { useLatest } from '@/ui/use-latest'

/** What a key does in an inline editor. Where Enter makes a new line, saving takes Cmd or Ctrl as well. */
function editorKeyAction(event: KeyboardEvent, multiline: boolean): 'cancel' | 'save' | null {
  if (isImeComposing(event)) return null
  if (event.key === 'Escape') return 'cancel'
  if (event.key !== 'Enter' || event.shiftKey || event.altKey) return null
  return !multiline || event.metaKey || event.ctrlKey ? 'save' : null
}

export function handleEditorKey(event: KeyboardEvent, multiline: boolean, on: Record<'save' | 'cancel', () => void>) {
  const action = editorKeyAction(event, multiline)
  if (!action) return
  event.preventDefault()
  // Another editor may have opened later, and Escape would close that one.
  event.stopPropagation()
  on[action]()
}

/** As a field's ref: `autoFocus` would put the caret before the text. */
export function focusAtEnd(field: HTMLInputElement | HTMLTextAreaElement | null): void {
  field?.focus()
  field?.setSelectionRange(field.value.length, field.value.length)
}

/**
 * The same for an editor that opens by itself: it takes the focus from no other control. Without the wait, a text that is
 * refused as the person leaves its editor would hold them there.
 */
export function offerFocus(field: HTMLInputElement | HTMLTextAreaElement | null): void {
  setTimeout(() => document.activeElement?.contains(field) && focusAtEnd(field))
}

/**
 * A call may end, or a page change, in mid-sentence. `leave` runs when an open editor is taken away like that; call what
 * this returns when the person has saved or cancelled.
 */
export function useTakenAway(leave: () => void): () => void {
  const latest = useLatest(leave)
  const isOpen = useRef(false)
  useLayoutEffect(() => {
    isOpen.current = true
    return () => {
      const wasOpen = isOpen.current
      isOpen.current = false
      // Strict mode takes everything away once, and puts it back at once.
      queueMicrotask(() => wasOpen && !isOpen.current && latest.current())
    }
  }, [latest])
  return () => {
    isOpen.current = false
  }
}
