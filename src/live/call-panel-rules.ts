const WIDE_CALL_PANEL_PX = 720
export const LIVE_NARROW_WIDTH = 560
export const LIVE_NOTICE_MS = 3000
export const LONG_THINKING_MS = 3000
export const MAX_VISIBLE_CAPTIONS = 4

/** A width of 0 has not been measured yet. */
export const isWideCallPanel = (width: number) => width === 0 || width >= WIDE_CALL_PANEL_PX

type PanelFacts = Record<'confirming' | 'inCall' | 'lost' | 'typing' | 'notesShown', boolean>

/** Escape and the phone's back button take one step back at a time, and never end a call unasked. */
export function callPanelEscapeAction({ confirming, inCall, lost, typing, notesShown }: PanelFacts) {
  if (confirming) return 'hideConfirm'
  if (!inCall || lost) return 'close'
  if (typing) return 'hideTyping'
  return notesShown ? 'callTab' : 'confirmEnd'
}

interface CallTabFacts {
  ending: boolean
  missedId: string | null
  /** Each as "id:state", so that a change of state is news as well. */
  handoffs: readonly string[]
}

/** How the call tab asks for attention while the notes are in front. */
export function callTabAttention(previous: CallTabFacts, next: CallTabFacts) {
  if (next.ending && !previous.ending) return 'switch'
  const isNewlyMissed = next.missedId !== null && next.missedId !== previous.missedId
  return isNewlyMissed || next.handoffs.some((handoff) => !previous.handoffs.includes(handoff)) ? 'dot' : null
}
