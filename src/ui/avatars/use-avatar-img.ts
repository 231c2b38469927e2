import { useEffect, useState } from 'react'
import { IS_NATIVE_APP } from '@/core/device/surface'

export const AVATAR_IMG_LOADING = IS_NATIVE_APP ? 'eager' : 'lazy'
const AVATAR_MAX_RETRIES = 3
const RETRY_STEP_MS = 500

const firstTry = (src: string | null) => ({ src, tries: 0, failures: 0, failed: false })

/** Tries a failing picture again after 0.5, 1 and 1.5 s, and then whenever the network or the page comes back. */
export function useAvatarImg(src: string | null) {
  const [state, setState] = useState(firstTry(src))
  if (state.src !== src) setState(firstTry(src))

  useEffect(() => {
    if (!state.failed) return
    const retry = (failures: number) => setState({ ...state, tries: state.tries + 1, failures, failed: false })
    if (state.failures <= AVATAR_MAX_RETRIES) {
      const timer = setTimeout(retry, RETRY_STEP_MS * state.failures, state.failures)
      return () => clearTimeout(timer)
    }
    const listening = new AbortController()
    addEventListener('online', () => retry(0), { signal: listening.signal })
    document.addEventListener('visibilitychange', () => document.hidden || retry(0), { signal: listening.signal })
    return () => listening.abort()
  }, [state])

  return {
    showImg: Boolean(src) && !state.failed,
    /** A new key makes a new element, and only a new element asks for the picture again. */
    imgKey: `${src ?? ''}#${state.tries}`,
    onError: () => setState({ ...state, failures: state.failures + 1, failed: true }),
  }
}
