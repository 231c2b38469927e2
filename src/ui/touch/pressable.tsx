import type { ComponentProps } from 'react'
import { fireHaptic, type HapticKind } from '@/core/device/haptics'
import { joinClassNames } from '../class-names'
import { cssVars } from '../css-vars'

interface PressableProps extends ComponentProps<'button'> {
  haptic?: HapticKind
  scale?: number
  noScale?: boolean
}

/** A button for fingers: it is felt as the finger lands, and gives way while it is held. */
export function Pressable({ haptic = 'light', scale = 0.97, noScale, ...button }: PressableProps) {
  return (
    <button
      type="button"
      {...button}
      className={joinClassNames('kv-pressable', button.className)}
      style={{ ...cssVars({ 'pressed-scale': noScale ? 1 : scale }), ...button.style }}
      onPointerDown={(event) => {
        fireHaptic(haptic)
        button.onPointerDown?.(event)
      }}
    />
  )
}
