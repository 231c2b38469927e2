import { useEffect, useState } from 'react'
import { writeClipboardText } from '@/core/device/clipboard'

/** Copies the text, and says for a moment that it did. What it says holds for that text only; `taken` stays until a copy fails. */
export function useCopy(text: string, shownMs = 1500) {
  const [last, setLast] = useState<{ text: string; worked: boolean } | null>(null)
  const [taken, setTaken] = useState<string | null>(null)
  useEffect(() => {
    if (!last?.worked) return
    const timer = setTimeout(setLast, shownMs, null)
    return () => clearTimeout(timer)
  }, [last, shownMs])

  const copy = () =>
    writeClipboardText(text).then(
      () => {
        setLast({ text, worked: true })
        setTaken(text)
      },
      () => {
        setLast({ text, worked: false })
        setTaken(null)
      },
    )
  const worked = last?.text === text ? last.worked : null
  return { copied: worked === true, refused: worked === false, taken: taken === text, copy }
}
