import { useState } from 'react'

/**
 * The thread that a handoff is about: the one that the window was asked for last, then the last that the workspace showed.
 * `opening` changes whenever the workspace must open another one than it shows.
 */
export function useCurrentThread(initialSession: string | undefined, asks = 0) {
  const asked = initialSession?.replace(/^t3:/, '').trim() || undefined
  const [known, setKnown] = useState({ asks, current: asked, opening: 0 })
  if (known.asks !== asks) {
    const current = asked ?? known.current
    setKnown({ asks, current, opening: known.opening + Number(current !== known.current) })
  }
  const follow = (current: string | null) => current && setKnown({ ...known, current })
  return { ...known, follow }
}
