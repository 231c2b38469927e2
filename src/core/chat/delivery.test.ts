// The rules at the top of delivery.ts that need a clock. The others meet the real server in e2e/stores.
import { expect, test, vi } from 'vitest'
import { holdRequests, switchCompany } from '../stores/held-server.fixture'
import { heldMessages } from '../stores/messages'
import { RESEND_DELAYS_MS, SEND_TIMEOUT_MS, sendMessageOptimistic } from './delivery'

const server = holdRequests()
const SEND = 'POST /conversations/c/messages'

const marks = () =>
  heldMessages('c').map((message) => (['pending', 'failed', 'unconfirmed'] as const).find((mark) => message[mark]))

async function writeTwoInVain() {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  for (const text of ['one', 'two']) void sendMessageOptimistic('c', text, null, null, `temp-${text}`)
  await server.take(SEND)
  await vi.advanceTimersByTimeAsync(SEND_TIMEOUT_MS)
  expect(marks()).toEqual(['unconfirmed', 'unconfirmed'])
}

test.each([
  ['takes', 200, undefined],
  ['refuses', 422, 'failed'],
])(
  'rules 2, 3, 4: an unconfirmed message goes again under its mark until the server %s it',
  async (_, status, mark) => {
    await writeTwoInVain()
    for (const [round, delay] of RESEND_DELAYS_MS.entries()) {
      await vi.advanceTimersByTimeAsync(delay)
      const request = await server.take(SEND)
      expect(request.body).toMatchObject({ clientId: 'temp-one' })
      expect([marks(), server.waiting()]).toEqual([['unconfirmed', 'unconfirmed'], []])
      await request.answer({ id: 'm1', sequence: 1 }, round < RESEND_DELAYS_MS.length - 1 ? 503 : status)
    }
    expect(marks()).toEqual([mark, 'pending'])
    await server.answer(SEND, { id: 'm2', sequence: 2 })
    await vi.runAllTimersAsync()
    expect(server.waiting()).toEqual([])
  },
)

test('rule 6: it does not go again in the name of the next company', async () => {
  await writeTwoInVain()
  await switchCompany()
  await vi.runAllTimersAsync()
  expect(server.waiting()).toEqual([])
})
