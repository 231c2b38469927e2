import { useEffect, useState } from 'react'
import type { DesktopThumbnail } from '@/core/api/computers/desktops'
import { extendedApi } from '@/core/api/extended'

type Shot = Extract<DesktopThumbnail, { url: string }>

const WAIT_MS = { hidden: 30_000, requested: 4000, usual: 120_000 }
const QUICK_TRIES = 3

const NOT_YET = { shot: null as Shot | null, off: false, coming: true }

/**
 * A recent picture of the screen; `off` while the employee isn't using its desktop, `coming` while the first picture
 * is asked for or being made.
 */
export function useDesktopThumbnail(computerId: string, enabled: boolean, agentId?: string) {
  const [seen, setSeen] = useState(NOT_YET)

  useEffect(() => {
    if (!enabled) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let isStopped = false
    let shownUrl = ''
    function later(milliseconds: number, tries = 0) {
      timer = setTimeout(() => fetchOne(tries), milliseconds)
    }
    async function fetchOne(tries: number) {
      if (document.hidden) {
        setSeen((held) => ({ ...held, coming: true }))
        return later(WAIT_MS.hidden)
      }
      const answer = await extendedApi.desktopThumbnail(computerId, agentId).catch(() => null)
      const [fresh, state] = answer && 'url' in answer ? [answer] : [undefined, answer?.state]
      if (isStopped) return URL.revokeObjectURL(fresh?.url ?? '')
      if (fresh) {
        URL.revokeObjectURL(shownUrl)
        shownUrl = fresh.url
      }
      const coming = state === 'requested' && tries < QUICK_TRIES
      setSeen(({ shot, off }) => ({ shot: fresh ?? shot, off: !fresh && (off || state === 'desktop_off'), coming }))
      if (coming) later(WAIT_MS.requested, tries + 1)
      else later(WAIT_MS.usual)
    }
    void fetchOne(0)
    return () => {
      isStopped = true
      clearTimeout(timer)
      URL.revokeObjectURL(shownUrl)
      setSeen(NOT_YET)
    }
  }, [computerId, enabled, agentId])

  return seen
}
