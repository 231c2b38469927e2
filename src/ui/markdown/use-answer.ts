import { useEffect, useEffectEvent, useRef, useState } from 'react'

/** The workers, and the code that talks to them, load with the first text that needs one. */
export const loadJobs = () => import('./workers/jobs')

/**
 * The newest answer that has arrived, with the text that it is for. A text that streams in changes faster than a
 * worker answers, so the next question waits for the last. `null` asks nothing; a failure answers `undefined`.
 */
export function useAnswer<Answer>(text: string | null, ask: (text: string) => Promise<Answer>) {
  const [newest, setNewest] = useState<{ text: string; answer?: Answer }>()
  const asking = useRef(false)
  const askNow = useEffectEvent(ask)
  useEffect(() => {
    if (text === null || text === newest?.text || asking.current) return
    asking.current = true
    void askNow(text)
      .catch(() => undefined)
      .then((answer) => {
        asking.current = false
        setNewest({ text, answer })
      })
  }, [text, newest])
  return newest
}
