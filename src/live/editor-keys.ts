import type { KeyboardEvent } from 'react'
import { isImeComposing } from '@/ui/keyboard'
import { takeLostFocus } from '@/ui/layers/focus'

/** What a key does in an inline editor. Where Enter makes a new line, saving takes Cmd or Ctrl as well. */
export function editorKeyAction(event: KeyboardEvent, multiline: boolean): 'cancel' | 'save' | null {
  if (isImeComposing(event)) return null
  if (event.key === 'Escape') return 'cancel'
  if (event.key !== 'Enter' || event.shiftKey || event.altKey) return null
  return !multiline || event.metaKey || event.ctrlKey ? 'save' : null
}

/** As a field's ref: `autoFocus` would put the caret before the text. */
export function focusAtEnd(field: HTMLInputElement | HTMLTextAreaElement | null): void {
  field?.focus()
  field?.setSelectionRange(field.value.length, field.value.length)
}

/** An editor that closes leaves the focus nowhere. It goes to what `find` gives once that is drawn, unless it has moved on. */
export const refocusLater = (find: () => HTMLElement | null | undefined) =>
  requestAnimationFrame(() => takeLostFocus(find() ?? null))
