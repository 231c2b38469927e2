// How the phone's chat lives with the keyboard on the screen.
import { type RefObject, type TouchEvent, useEffect, useRef } from 'react'
import type { MessageScrollerHandle } from '../page/scroller/message-scroller'

const focusedComposer = () => document.activeElement?.closest<HTMLElement>('.rich-input')

/** Keeps the newest message in sight as the keyboard comes and goes. Returns what to call when the field is focused. */
export function useLatestAboveKeyboard(scroller: RefObject<MessageScrollerHandle | null>): () => void {
  useEffect(() => {
    const onResize = () => focusedComposer() && scroller.current?.scrollToLatest()
    visualViewport?.addEventListener('resize', onResize)
    return () => visualViewport?.removeEventListener('resize', onResize)
  }, [scroller])
  return () => requestAnimationFrame(() => scroller.current?.scrollToLatest())
}

/** Handlers for the messages: while the person is writing, a touch there only puts the keyboard away. */
export function useKeyboardDismissal() {
  const swallowed = useRef(false)
  return {
    onTouchStartCapture(event: TouchEvent) {
      const field = focusedComposer()
      swallowed.current = Boolean(field)
      field?.blur()
      if (field) event.stopPropagation()
    },
    onTouchEndCapture(event: TouchEvent) {
      if (swallowed.current && event.cancelable) event.preventDefault()
    },
  }
}
