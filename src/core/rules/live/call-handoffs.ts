// During a call an employee may offer to take a task away and do it as a work item.
import type { CallHandoff, CallHandoffSummary } from '../../api/live/live-calls'
import {
  clamp,
  codePointCount,
  fieldsOf,
  idRefOrNull,
  isOneOf,
  isString,
  nonEmptyText,
  readList,
  stringOrEmpty,
} from '../values'

const HANDOFF_STATES = ['proposed', 'confirmed', 'cancelled', 'failed', 'done'] as const
export const HANDOFF_UNDO_MAX_MS = 8000
export const HANDOFF_CARD_MS = 5000
export const HANDOFF_NOTICE_MS = 4000
const LONG_TEXT_MAX_CHARS = 140
const LONG_TEXT_MAX_LINES = 4

export type CallHandoffAnswer = 'confirm' | 'cancel'

/** The copy that a running call keeps. */
export interface TrackedCallHandoff extends CallHandoff {
  /** By this device's clock. */
  undoUntil?: number
  /** First seen when it was already answered, so it is listed without being announced. */
  quiet?: boolean
}

export function normalizeHandoff(value: unknown): CallHandoff | null {
  const fields = fieldsOf(value)
  const { state, autoConfirmAt } = fields
  const id = nonEmptyText(fields.id)
  if (!id || !isOneOf(HANDOFF_STATES, state)) return null

  const handoff: CallHandoff = {
    id,
    title: stringOrEmpty(fields.title).trim(),
    details: stringOrEmpty(fields.details).trim(),
    state,
    workItem: idRefOrNull(fields.workItem),
  }
  if (state === 'proposed' && isString(autoConfirmAt) && !Number.isNaN(Date.parse(autoConfirmAt))) {
    handoff.autoConfirmAt = autoConfirmAt
  }
  if (state === 'done') {
    const { text, truncated } = fieldsOf(fields.result)
    if (isString(text)) handoff.result = { text: text.trim(), truncated: truncated === true }
    if (fields.needsYou === true) handoff.needsYou = true
  }
  return handoff
}

export const normalizeHandoffList = (value: unknown): CallHandoffSummary[] =>
  readList(value, normalizeHandoff).map(({ details, autoConfirmAt, result, ...summary }) => summary)

/** Capped, because the server's clock and this device's may be far apart. */
const handoffUndoDeadline = (autoConfirmAt: string, now: number) =>
  now + clamp(Date.parse(autoConfirmAt) - now || 0, 0, HANDOFF_UNDO_MAX_MS)

function undoDeadlineOf({ state, autoConfirmAt }: CallHandoff, known: number | undefined, now: number) {
  return state === 'proposed' && autoConfirmAt ? (known ?? handoffUndoDeadline(autoConfirmAt, now)) : undefined
}

export function handoffUndoRemainingMs(handoff: TrackedCallHandoff, now: number): number | null {
  const deadline = undoDeadlineOf(handoff, handoff.undoUntil, now)
  return deadline === undefined ? null : Math.max(0, deadline - now)
}

export const ceilSeconds = (milliseconds: number) => Math.max(0, Math.ceil(milliseconds / 1000))

/** A repeated proposal keeps its undo window instead of starting it again. */
export function mergeCallHandoff(
  handoffs: readonly TrackedCallHandoff[],
  update: CallHandoff,
  now = Date.now(),
): TrackedCallHandoff[] {
  const known = handoffs.find(({ id }) => id === update.id)
  const merged = { ...update, undoUntil: undoDeadlineOf(update, known?.undoUntil, now) }
  if (!known) return [...handoffs, update.state === 'proposed' ? merged : { ...merged, quiet: true }]
  const texts = { title: update.title || known.title, details: update.details || known.details }
  return handoffs.map((handoff) => (handoff === known ? { ...merged, ...texts } : handoff))
}

export function handoffConfirmControl(
  { state }: CallHandoff,
  { live, sent }: { live: boolean; sent?: CallHandoffAnswer | null },
) {
  const shown = state === 'proposed'
  return { shown, enabled: shown && live && !sent, busy: (shown && sent) || null }
}

/** `ageMs`: how long the hand-off has been seen in its present state. */
export function handoffDisplayForm({ state, autoConfirmAt, needsYou, quiet }: TrackedCallHandoff, ageMs: number) {
  if (state === 'proposed') return autoConfirmAt ? 'undo' : 'offer'
  if (state === 'done') return needsYou ? 'line' : 'result'
  return state === 'confirmed' && !quiet && ageMs < HANDOFF_CARD_MS ? 'card' : 'line'
}

export const HANDOFF_LINE_KEYS = {
  working: 'live.handoff.lineWorking',
  handed: 'live.handoff.lineConfirmed',
  done: 'live.handoff.lineDone',
  needsYou: 'live.handoff.lineNeedsYou',
  notDone: 'live.handoff.lineNotDone',
  notHanded: 'live.handoff.lineFailed',
  cancelled: 'live.handoff.lineCancelled',
} as const

export type HandoffLineStatus = keyof typeof HANDOFF_LINE_KEYS

export function handoffStatusKey(
  { state, needsYou, workItem }: CallHandoffSummary,
  live: boolean,
): HandoffLineStatus | null {
  if (state === 'confirmed') return live ? 'working' : 'handed'
  if (state === 'done') return needsYou ? 'needsYou' : 'done'
  if (state === 'failed') return workItem ? 'notDone' : 'notHanded'
  return state === 'cancelled' ? 'cancelled' : null
}

export const isLongText = (text: string) =>
  codePointCount(text) > LONG_TEXT_MAX_CHARS || text.split('\n').length > LONG_TEXT_MAX_LINES
