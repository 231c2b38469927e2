import { useState } from 'react'
import { writeClipboardText } from '@/core/device/clipboard'
import { useFlash } from './use-flash'

/** Copies the text, and says for a moment that it did. What it says holds for that text only; `taken` stays until a copy fails. */
export function useCopy(text: string, shownMs = 1500) {
  const [last, setLast] = useState<{ text: string; worked: boolean } | null>(null)
  const [recent, setRecent] = useFlash<typeof last>(shownMs)

  const note = (worked: boolean) => () => {
    setLast({ text, worked })
    setRecent({ text, worked })
  }
  const copy = () => writeClipboardText(text).then(note(true), note(false))
  const taken = last?.text === text && last.worked
  return { copied: taken && recent !== null, refused: last?.text === text && !last.worked, taken, copy }
}
