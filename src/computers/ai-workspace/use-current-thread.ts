import { useState } from 'react'

/** The thread that a handoff is about: the one that the window was opened on, then the last that the workspace showed. */
export function useCurrentThread(initialSession: string | undefined) {
  const initial = initialSession?.replace(/^t3:/, '')
  const [known, setKnown] = useState({ initial, current: initial?.trim() || undefined })
  if (known.initial !== initial) setKnown({ initial, current: initial?.trim() || known.current })
  return { ...known, follow: (threadId: string | null) => threadId && setKnown({ initial, current: threadId }) }
}
