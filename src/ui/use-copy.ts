import { useEffect, useState } from 'react'
import { writeClipboardText } from '@/core/device/clipboard'

/** Copies the text, and says for a moment that it did. A refusal changes nothing. */
export function useCopy(text: string, shownMs = 1500) {
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(setCopied, shownMs, false)
    return () => clearTimeout(timer)
  }, [copied, shownMs])

  const copy = () =>
    writeClipboardText(text).then(
      () => setCopied(true),
      () => {},
    )
  return { copied, copy }
}
