// A call leaves a card in its conversation: a system message whose body carries the call's record.
import type { CallBilling, CallRequirement, LiveCall } from '../../api/live/live-calls'
import type { Translate } from '../../i18n'
import { dotted } from '../lists'
import {
  fieldsOf,
  isOneOf,
  isString,
  nonEmptyText,
  numberOrNull,
  oneOf,
  parseJsonRecord,
  stringOrEmpty,
  stringOrNull,
  trimmedOrNull,
} from '../values'
import { normalizeHandoffList } from './call-handoffs'

export const INTERVIEW_SCENE = 'interview'

export const LIVE_END_REASONS = [
  'hangup',
  'agent_hangup',
  'client_gone',
  'idle',
  'max_duration',
  'engine_failed',
  'server_restart',
  'stale',
  'error',
  'balance_exhausted',
] as const
/** The normal ends that have words of their own; hanging up oneself needs none. */
const NOTICE_END_REASONS = ['agent_hangup', 'idle', 'max_duration', 'client_gone', 'balance_exhausted'] as const
export const NORMAL_END_REASONS = ['hangup', ...NOTICE_END_REASONS] as const

function normalizePackRef(value: unknown): { id: string; label: string } | null {
  const { id, label } = fieldsOf(value)
  return isString(id) && id ? { id, label: nonEmptyText(label) ?? id } : null
}

function normalizeCallRequirement(value: unknown): CallRequirement | null {
  const { id, title, version, summary } = fieldsOf(value)
  if (!isString(id) || !id) return null
  return { id, title: stringOrEmpty(title), version: numberOrNull(version), summary: nonEmptyText(summary) }
}

function normalizeCallBilling(value: unknown): CallBilling | null {
  const { mode, rule, billedMs, credits, interviewRemainingMinutes } = fieldsOf(value)
  if ((mode !== 'billable' && mode !== 'interview_free') || !isString(rule) || !isString(credits)) return null
  return {
    mode,
    rule,
    billedMs: numberOrNull(billedMs) ?? 0,
    credits,
    interviewRemainingMinutes: numberOrNull(interviewRemainingMinutes),
  }
}

function normalizeLiveCall(value: unknown): LiveCall | null {
  const fields = fieldsOf(value)
  const id = nonEmptyText(fields.id)
  if (!id) return null
  return {
    id,
    state: oneOf(['connecting', 'active', 'failed'] as const, fields.state, 'ended'),
    durationMs: numberOrNull(fields.durationMs),
    scene: stringOrNull(fields.scene),
    turnCount: numberOrNull(fields.turnCount),
    connectedAt: nonEmptyText(fields.connectedAt),
    endReason: oneOf(LIVE_END_REASONS, fields.endReason, null),
    startedBy: nonEmptyText(fields.startedBy) ?? undefined,
    pack: normalizePackRef(fields.pack) ?? undefined,
    topic: trimmedOrNull(fields.topic) ?? undefined,
    resumedFrom: nonEmptyText(fields.resumedFrom) ?? undefined,
    handoffs: Array.isArray(fields.handoffs) ? normalizeHandoffList(fields.handoffs) : undefined,
    requirement: normalizeCallRequirement(fields.requirement) ?? undefined,
    billing: normalizeCallBilling(fields.billing) ?? undefined,
  }
}

export function parseLiveCallMessage({ kind, body }: { kind: string; body?: string | null }): LiveCall | null {
  const card = kind === 'system' && body?.startsWith('{') ? parseJsonRecord(body) : null
  return card?.kind === 'live_call' ? normalizeLiveCall(card.liveCall) : null
}

type CallOutcome = 'ongoing' | 'ended' | 'failed' | 'missed'

export const isCallOngoing = ({ state }: Pick<LiveCall, 'state'>) => state === 'connecting' || state === 'active'

export function liveCallOutcome(call: Pick<LiveCall, 'state' | 'connectedAt' | 'endReason'>): CallOutcome {
  if (isCallOngoing(call)) return 'ongoing'
  if (!call.connectedAt) return 'missed'
  const endedWell = call.endReason ? isOneOf(NORMAL_END_REASONS, call.endReason) : call.state === 'ended'
  return endedWell ? 'ended' : 'failed'
}

export const noticeEndReason = (reason: unknown) => oneOf(NOTICE_END_REASONS, reason, null)

export const callCardTone = (call: LiveCall | null | undefined) =>
  call && liveCallOutcome(call) === 'failed' ? 'warn' : 'neutral'

function splitDuration(milliseconds: number | null | undefined) {
  const seconds = Math.max(0, Math.floor((milliseconds || 0) / 1000))
  return { h: Math.floor(seconds / 3600), m: Math.floor(seconds / 60) % 60, s: seconds % 60 }
}

export function callDurationText(milliseconds: number | null | undefined, t: Translate): string {
  const { h, m, s } = splitDuration(milliseconds)
  if (h > 0) return t('live.dur.h', { h, m })
  return m > 0 ? t('live.dur.m', { m, s }) : t('live.dur.s', { s })
}

export function liveBillingLabel(billing: CallBilling | null | undefined, t: Translate): string | null {
  if (billing?.rule === 'billed') {
    const credits = Math.round(Number(billing.credits))
    return Number.isFinite(credits) ? t('live.billing.credits', { n: credits.toLocaleString('en-US') }) : null
  }
  if (billing?.rule !== 'interview_quota') return null
  const n = billing.interviewRemainingMinutes
  return n === null ? t('live.billing.free') : t('live.billing.freeLeft', { n })
}

/** A call card in the conversation list: "Call · Ended · 2 min 5 s · 12 credits". */
export function liveCallPreviewText(body: string, t: Translate): string | null {
  const call = parseLiveCallMessage({ kind: 'system', body })
  if (!call) return null
  const outcome = liveCallOutcome(call)
  const parts = [
    t(call.scene === INTERVIEW_SCENE ? 'live.card.interviewTitleNoName' : 'live.card.titleNoName'),
    t(`live.card.${outcome}`),
    outcome === 'ended' && call.durationMs !== null && callDurationText(call.durationMs, t),
    liveBillingLabel(call.billing, t),
  ]
  return dotted(...parts)
}

export function interviewDraftFlags(call: LiveCall) {
  const draft = call.scene === INTERVIEW_SCENE && liveCallOutcome(call) !== 'missed'
  return { draft, resumed: draft && Boolean(call.resumedFrom) }
}

interface ResumeFacts {
  card: LiveCall
  meId: string | null
  resumableCallId: string | null | undefined
  /** How many topics were not asked yet. */
  todo: number
  canCall: boolean
}

/** Only the person who held an interview may carry it on. */
export function resumeOffer({ card, meId, resumableCallId, todo, canCall }: ResumeFacts) {
  const isResumable = card.scene === INTERVIEW_SCENE && card.id === resumableCallId
  return isResumable && meId && card.startedBy === meId && canCall ? { todo: Math.max(0, todo) } : null
}

interface CallCardUpdate {
  conversationId: string
  messageId: string
  body: string
}

export function isLiveCallUpdatedEvent(event: unknown): event is CallCardUpdate {
  const { type, conversationId, messageId, body } = fieldsOf(event)
  return type === 'live_call.updated' && [conversationId, messageId, body].every(isString)
}

/** The very same list when there is nothing to change, so that nothing is drawn again. */
export function applyLiveCallUpdate<List extends { id: string; kind: string; body: string }[] | undefined>(
  messages: List,
  { messageId, body }: Omit<CallCardUpdate, 'conversationId'>,
): List {
  const card = messages?.find(({ id, kind }) => id === messageId && kind === 'system')
  if (!card || !parseLiveCallMessage({ kind: 'system', body })) return messages
  return messages?.map((message) => (message === card ? { ...card, body } : message)) as List
}
