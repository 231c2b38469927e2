import type { KeyboardEvent } from 'react'
import { isImeComposing } from '@/ui/keyboard'

/** What a key does in an inline editor. Where Enter makes a new line, saving takes Cmd or Ctrl as well. */
export function editorKeyAction(event: KeyboardEvent, multiline: boolean): 'cancel' | 'save' | null {
  if (isImeComposing(event)) return null
  if (event.key === 'Escape') return 'cancel'
  if (event.key !== 'Enter' || event.shiftKey || event.altKey) return null
  return !multiline || event.metaKey || event.ctrlKey ? 'save' : null
}
