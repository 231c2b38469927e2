import { type MouseEvent, type SyntheticEvent, type TouchEvent, useState } from 'react'
import { isMobileNow } from '@/core/device/window-size'
import { translateBase } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { onDemand } from '@/ui/layers/on-demand'
import type { Point } from '@/ui/layers/placement'
import { useLongPress } from '@/ui/touch/long-press'
import { mobileMessageActions } from './message-actions'
import { MemoMessageBubble, type MessageBubbleProps } from './message-bubble'

const MessageMenu = onDemand(async () => (await import('./message-menu')).MessageMenu)

/** A card's field has a menu of its own, which pastes. */
const isInField = ({ target }: SyntheticEvent) => target instanceof Element && target.matches('input, textarea')

/** A message that answers a long press with its reactions and actions. The tray needs a pointer that can hover. */
export function MessageItem(bubble: MessageBubbleProps) {
  const [pressedAt, setPressedAt] = useState<Point | null>(null)
  const [makesWork, setMakesWork] = useState(false)
  // A file that is still on its way has nothing to offer.
  const press = useLongPress(
    (point) => mobileMessageActions(bubble.msg, translateBase).length > 0 && setPressedAt(point),
  )
  const handlers = {
    ...press,
    onTouchStart(event: TouchEvent) {
      MessageMenu.preload()
      if (!isInField(event)) press.onTouchStart(event)
    },
    /** On the desktop a right click is the browser's own. */
    onContextMenu(event: MouseEvent) {
      if (isInField(event)) return
      if (isMobileNow() || (event.nativeEvent as PointerEvent).pointerType === 'touch') press.onContextMenu(event)
    },
  }
  return (
    <>
      <div className="kv-msg-item" {...handlers}>
        <MemoMessageBubble {...bubble} />
      </div>
      {pressedAt && (
        <MessageMenu
          message={bubble.msg}
          anchor={pressedAt}
          onMakeWork={() => setMakesWork(true)}
          onClose={() => setPressedAt(null)}
        />
      )}
      {makesWork && (
        <Slot name="WorkFromMessageDialog" props={{ message: bubble.msg, onClose: () => setMakesWork(false) }} />
      )}
    </>
  )
}
