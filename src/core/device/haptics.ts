import { phonePlugin } from './bridge'
import type { PhonePlugins } from './phone-plugins'

export type HapticKind = 'light' | 'medium' | 'none'

/** A tap that fails is not worth a word. */
async function feel(tap: (haptics: PhonePlugins['Haptics']) => Promise<void>): Promise<void> {
  try {
    const haptics = phonePlugin('Haptics')
    if (haptics) await tap(haptics)
  } catch {}
}

export const hapticLight = () => feel((haptics) => haptics.impact({ style: 'LIGHT' }))
export const hapticMedium = () => feel((haptics) => haptics.impact({ style: 'MEDIUM' }))
export const hapticSelection = () =>
  feel(async (haptics) => {
    await haptics.selectionStart()
    await haptics.selectionEnd()
  })

export function fireHaptic(kind: HapticKind = 'light'): void {
  if (kind !== 'none') void (kind === 'medium' ? hapticMedium() : hapticLight())
}
