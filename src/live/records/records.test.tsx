import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CallRecord } from '@/core/api/live/live-calls'
import { useLocale } from '@/core/i18n'
import { useSession } from '@/core/session/session'
import { useParticipants } from '@/core/stores/participants'
import { liveApi, normalizeCallSummary } from '../live-api'
import { LiveTypedInput } from '../panel/typed-input'
import { CallHistoryDialog } from './dialogs'
import { CallTranscriptList } from './transcript'

beforeEach(() => useLocale.setState({ locale: 'en' }))
afterEach(cleanup)

const press = async (name: string | RegExp) => fireEvent.click(await screen.findByRole('button', { name }))

test('the history pages on after a failure, and a call’s starter can ask for its summary again', async () => {
  useSession.setState({ user: { id: 'me', name: '', email: '' } })
  const startedAt = new Date(2026, 2, 6, 0, 5).toISOString()
  const past = (id: number, more?: object) =>
    ({ id: `call-${id}`, state: 'ended', startedBy: 'me', startedAt, connectedAt: null, ...more }) as CallRecord
  const list = vi
    .spyOn(liveApi, 'list')
    .mockResolvedValueOnce({ calls: Array.from({ length: 20 }, (_, id) => past(id)) })
    .mockRejectedValueOnce(new Error())
    .mockResolvedValueOnce({
      calls: [past(20, { connectedAt: startedAt, endReason: 'agent_hangup', durationMs: 75_000 })],
    })
  vi.spyOn(liveApi, 'transcript').mockResolvedValue({ turns: [] })
  vi.spyOn(liveApi, 'summary').mockResolvedValue(normalizeCallSummary({ status: 'ready', summary: ' ' }))
  const commitments = [
    { who: 'agent', what: ' Send it ' },
    { who: 'system', what: 'Nothing' },
  ]
  vi.spyOn(liveApi, 'retrySummary').mockResolvedValue(
    normalizeCallSummary({ status: 'ready', summary: 'Brief', commitments }),
  )

  render(<CallHistoryDialog conversationId="c" name="Juniper" onClose={() => {}} />)
  await press('Load more')
  await press('Retry')
  await press(/3\/6, 00:05.*Juniper hung up · 1 min 15 s/)
  expect(list).toHaveBeenLastCalledWith('c', { limit: 20, before: startedAt })
  await press('Retry')
  expect((await screen.findByRole('listitem')).textContent).toBe('Send it')
  await press('Back')
  expect([screen.getAllByRole('listitem').length, screen.queryByText('Load more')]).toEqual([21, null])
})

test.each([
  ['me', 'You'],
  ['gu', 'Gu'],
  ['gone', 'Someone'],
])('in the transcript of a call by "%s", the caller is "%s"', async (startedBy, caller) => {
  useSession.setState({ user: { id: 'me', name: '', email: '' } })
  useParticipants.setState({ byId: { gu: { id: 'gu', name: 'Gu' } } } as never)
  const turn = { seq: 1, speaker: 'user', kind: 'speech', text: 'Hello', revised: false, at: '2026-03-06T00:05:00Z' }
  vi.spyOn(liveApi, 'transcript').mockResolvedValue({ turns: [turn] } as never)
  render(<CallTranscriptList callId="call" name="Juniper" startedBy={startedBy} />)
  expect((await screen.findByRole('listitem')).textContent).toMatch(`${caller}Voice`)
})

test('a text that can’t be sent is still in the field after its panel was away', () => {
  const line = { sendText: () => false, typing: { text: '' } }
  const input = <LiveTypedInput name="Juniper" typed={{ pending: 0, lastAckAt: null }} line={line} />
  const { unmount } = render(input)
  const field = () => screen.getByRole<HTMLInputElement>('textbox')
  fireEvent.change(field(), { target: { value: 'No. 7' } })
  fireEvent.submit(field())
  expect(screen.getByRole('status').textContent).toBe('Not connected, the text was not sent')
  unmount()
  render(input)
  expect(field().value).toBe('No. 7')
})
