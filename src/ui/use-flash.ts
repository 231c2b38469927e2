import { useEffect, useState } from 'react'

/** Something that is shown for a moment: it turns `null` again by itself. */
export function useFlash<Value>(shownMs: number) {
  const [value, flash] = useState<Value | null>(null)
  useEffect(() => {
    if (!value) return
    const timer = setTimeout(flash, shownMs, null)
    return () => clearTimeout(timer)
  }, [value, shownMs])
  return [value, flash] as const
}
