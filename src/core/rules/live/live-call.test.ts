import { expect, test } from 'vitest'
import type { CallHandoff } from '../../api/live/live-calls'
import { type Translate, translateIn } from '../../i18n'
import { handoffUndoRemainingMs, mergeCallHandoff } from './call-handoffs'
import { applyLiveCallUpdate, liveCallPreviewText } from './live-call'

const t: Translate = (key, ...vars) => translateIn('en', key, ...vars)
const card = (call: object) =>
  JSON.stringify({ kind: 'live_call', liveCall: { id: 'c', connectedAt: '2025-01-01T00:00:00Z', ...call } })
const billed = (credits: string) => ({ mode: 'billable', rule: 'billed', credits })

test.each([
  [card({ durationMs: 125_000, billing: billed('1234.6') }), 'Call · Ended · 2 min 5 s · 1,235 credits'],
  [card({ state: 'new', endReason: 'new', billing: billed('many') }), 'Call · Ended'],
  [card({ state: 'ended', endReason: 'engine_failed', durationMs: 5000 }), 'Call · Ended unexpectedly'],
  [card({ state: 'failed', endReason: 'client_gone' }), 'Call · Ended'],
  [card({ state: 'failed', connectedAt: '' }), 'Call · Not connected'],
  [card({ state: 'active', scene: 'interview' }), 'Requirements interview · In progress'],
  [card({ id: '' }), null],
  ['{"kind":"notice"}', null],
  ['{broken', null],
])('the card %s previews as %s', (body, preview) => expect(liveCallPreviewText(body, t)).toBe(preview))

test('an update rewrites only a system message, and only with another card', () => {
  const messages = [
    { id: 'text', kind: 'text', body: 'hello' },
    { id: 'card', kind: 'system', body: card({ state: 'active' }) },
  ]
  const body = card({ state: 'ended' })
  expect(applyLiveCallUpdate(messages, { messageId: 'card', body })).toEqual([messages[0], { ...messages[1], body }])
  expect(applyLiveCallUpdate(messages, { messageId: 'text', body })).toBe(messages)
  expect(applyLiveCallUpdate(messages, { messageId: 'card', body: '{}' })).toBe(messages)
})

test('an undo window is capped, starts once, and ends with the proposal', () => {
  const autoConfirmAt = new Date(30_000).toISOString()
  const proposal: CallHandoff = {
    id: 'h',
    title: 'Quote',
    details: '',
    state: 'proposed',
    workItem: null,
    autoConfirmAt,
  }
  const repeated = mergeCallHandoff(mergeCallHandoff([], proposal, 0), { ...proposal, title: '' }, 5000)
  expect(repeated.map((handoff) => [handoff.title, handoffUndoRemainingMs(handoff, 5000)])).toEqual([['Quote', 3000]])

  const confirmed = { ...proposal, state: 'confirmed' } as const
  expect(mergeCallHandoff(repeated, confirmed)).toEqual([confirmed])
  expect(mergeCallHandoff([], confirmed)).toEqual([{ ...confirmed, quiet: true }])
})
