import { useState } from 'react'
import { usePassing } from './use-passing'

/** Something that is shown for a moment: it turns `null` again by itself. */
export function useFlash<Value>(shownMs: number) {
  const [value, flash] = useState<Value | null>(null)
  usePassing(value, shownMs, () => flash(null))
  return [value, flash] as const
}
