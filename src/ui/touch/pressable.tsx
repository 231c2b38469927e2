import type { ComponentProps } from 'react'
import { hapticLight, hapticMedium } from '@/core/device/haptics'
import { joinClassNames } from '../class-names'
import { cssVars } from '../css-vars'

type Haptic = 'light' | 'medium' | 'none'

export function fireHaptic(kind: Haptic): void {
  if (kind === 'medium') hapticMedium()
  else if (kind === 'light') hapticLight()
}

interface PressableProps extends ComponentProps<'button'> {
  haptic?: Haptic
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
