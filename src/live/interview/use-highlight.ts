import { type RefObject, useEffect, useRef } from 'react'
import { prefersReducedMotion } from '@/core/device/motion'
import { useLatest } from '@/ui/use-latest'
import { NOTES_HIGHLIGHT_MS } from '../interview-notes'
import type { InterviewNotesView } from '../notes-editor'

const HANDS_OFF_MS = 5000

/** Flashes what somebody else has just noted, and brings it into sight unless the person is busy in the panel. */
export function useFreshHighlight(
  panel: RefObject<HTMLElement | null>,
  fresh: InterviewNotesView['fresh'],
  editing: boolean,
) {
  const touchedAt = useRef(0)
  const latest = useLatest({ keys: fresh.keys, editing })

  useEffect(() => {
    if (fresh.seq === 0) return
    const { keys, editing } = latest.current
    const rows = [...(panel.current?.querySelectorAll<HTMLElement>('[data-note]') ?? [])].filter(({ dataset }) =>
      keys.includes(dataset.note ?? ''),
    )
    const calm = prefersReducedMotion()
    const lit = { backgroundColor: 'var(--kv-note-fresh)' }
    const frames = calm ? [lit, lit] : [lit, { ...lit, offset: 0.35 }, { backgroundColor: 'transparent' }]
    for (const row of rows) {
      const flash = row.animate(frames, { duration: NOTES_HIGHLIGHT_MS, easing: calm ? 'linear' : 'ease-out' })
      // Chromium's page can crash when a row is deleted that still carries a finished animation.
      flash.onfinish = () => flash.cancel()
    }
    if (!editing && Date.now() - touchedAt.current >= HANDS_OFF_MS)
      rows[0]?.scrollIntoView({ block: 'nearest', behavior: calm ? 'auto' : 'smooth' })
  }, [fresh.seq, latest, panel])

  const touch = () => {
    touchedAt.current = Date.now()
  }
  return { onPointerDown: touch, onWheel: touch }
}
