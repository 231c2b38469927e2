import { useState } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { ActionSheet } from '@/ui/layers/action-sheet'
import type { Point } from '@/ui/layers/placement'
import { useLongPress } from '@/ui/touch/long-press'
import type { BubbleProps } from '../page/message-list'
import { mobileMessageActions } from '../render/message-actions'
import { MemoMessageBubble } from '../render/message-bubble'

/** A message that answers a long press with its reactions and actions. */
export function MobileMessageItem(bubble: BubbleProps) {
  const t = useBaseTranslate()
  const [pressedAt, setPressedAt] = useState<Point | null>(null)
  return (
    <>
      <div className="kv-phone-message" {...useLongPress(setPressedAt)}>
        <MemoMessageBubble {...bubble} delay={0} />
      </div>
      {pressedAt && (
        <ActionSheet
          anchor={pressedAt}
          items={mobileMessageActions(bubble.msg, t)}
          onClose={() => setPressedAt(null)}
        />
      )}
    </>
  )
}
