import { useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { setNativeFocus } from '@/core/device/attention'
import { desktopBridge } from '@/core/device/bridge'
import { IS_DESKTOP_SHELL } from '@/core/device/surface'
import { openConversation } from '@/core/navigation/openers'
import { onEvent } from '@/core/transport/events'
import { onDemand } from '@/ui/layers/on-demand'
import { triggerChime } from './chime'
import { type InAppToast, mentionToast, messageNotice, messageToast, reminderToast, withToast } from './toasts'

const ToastCards = onDemand(async () => (await import('./toast-cards')).ToastCards)

const stopping = (subscriptions: ((() => void) | undefined)[]) => () => {
  for (const stop of subscriptions) stop?.()
}

function followEvents(show: (toast: InAppToast | null) => void): () => void {
  return stopping([
    onEvent('message.new', (event) => {
      const notice = messageNotice(event)
      if (!notice) return
      const notify = desktopBridge()?.notify
      if (IS_DESKTOP_SHELL && notify?.push) notify.push(notice)
      else show(messageToast(notice))
    }),
    onEvent('doc.mention', (event) => show(mentionToast(event))),
    onEvent('calendar.reminder', (event) => show(reminderToast(event))),
  ])
}

function followDesktopApp(): () => void {
  const { app, notify } = desktopBridge() ?? {}
  app?.isFocused?.().then(setNativeFocus, () => {})
  return stopping([
    app?.onFocusChange?.(setNativeFocus),
    notify?.onVisible?.(triggerChime),
    notify?.onFocusConvo?.((conversationId) => openConversation(conversationId)),
  ])
}

/** Tells of what happens while the person looks elsewhere. */
export function ToastStack() {
  const [toasts, setToasts] = useState<InAppToast[]>([])
  useEffect(() => followEvents((toast) => toast && setToasts((stack) => withToast(stack, toast))), [])
  useEffect(followDesktopApp, [])

  const announced = useRef(toasts)
  useEffect(() => {
    if (toasts.some(({ id }) => !announced.current.some((card) => card.id === id))) triggerChime()
    announced.current = toasts
  }, [toasts])

  const dismiss = (id: string) => setToasts((stack) => stack.filter((card) => card.id !== id))
  // The empty region stays, since screen readers miss one that arrives together with its text.
  return createPortal(
    <div aria-live="polite" aria-atomic={false} data-above-layers>
      {toasts.length > 0 && <ToastCards toasts={toasts} onDismiss={dismiss} onClose={() => setToasts([])} />}
    </div>,
    document.body,
  )
}
