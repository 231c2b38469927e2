import { useSyncExternalStore } from 'react'
import { createSignal } from '../signal'
import { IS_DESKTOP_SHELL } from './surface'

let nativeFocus = true
const nativeFocusChanges = createSignal<void>('attention')

/** In the desktop app a document keeps its focus behind other windows: only the app knows better. */
function computeAttention(
  visibility: DocumentVisibilityState,
  desktop: boolean,
  windowFocused: boolean,
  documentFocused = true,
): boolean {
  return visibility !== 'hidden' && (desktop ? windowFocused : documentFocused)
}

export const isDocumentHidden = () => globalThis.document?.visibilityState === 'hidden'
export const isPageVisible = () => !isDocumentHidden()

export function isAttentive(): boolean {
  const page: Document | undefined = globalThis.document
  return !page || computeAttention(page.visibilityState, IS_DESKTOP_SHELL, nativeFocus, page.hasFocus?.())
}

export function setNativeFocus(focused: boolean): void {
  if (focused === nativeFocus) return
  nativeFocus = focused
  nativeFocusChanges.emit()
}

/** The listener may hear the same value twice in a row. */
export function onAttentionChange(listener: (attentive: boolean) => void): () => void {
  const notify = () => listener(isAttentive())
  const stopNative = nativeFocusChanges.on(notify)
  globalThis.document?.addEventListener('visibilitychange', notify)
  globalThis.window?.addEventListener('focus', notify)
  globalThis.window?.addEventListener('blur', notify)
  return () => {
    stopNative()
    globalThis.document?.removeEventListener('visibilitychange', notify)
    globalThis.window?.removeEventListener('focus', notify)
    globalThis.window?.removeEventListener('blur', notify)
  }
}

export const useIsAttentive = () => useSyncExternalStore(onAttentionChange, isAttentive)

/** Read means that a person could see it: window in front, chat page shown, this chat on top. */
export function isConversationInView(
  attentive: boolean,
  selectedId: string | null,
  conversationId: string,
  view: string,
  mobileStack: string,
): boolean {
  return attentive && selectedId === conversationId && view === 'conversations' && mobileStack === 'chat'
}
