// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { translate } from '../i18n'
import { getToken, PLACEHOLDER_USER, useSession } from '../session/session'
import { askAhead, drawFirst, http } from './http'

const answerWith = (status: number, body = '') =>
  vi.stubGlobal('fetch', async () => new Response(body, { status, statusText: 'Broken' }))
const signIn = (token: string) => useSession.getState().setSession(token, PLACEHOLDER_USER)

beforeEach(() => signIn('first'))
afterEach(() => vi.unstubAllGlobals())

test.each([
  [403, '{"error":"Not yours"}', 'Not yours (403)', undefined],
  [400, '{"message":"No","code":"own_code"}', 'No (400)', 'own_code'],
  [409, '{"error":"x","code":"budget_exceeded"}', translate('upstream.err.budget_exceeded'), 'budget_exceeded'],
  [502, 'h'.repeat(300), `${'h'.repeat(200)} (502)`, undefined],
  [500, 'null', 'null (500)', undefined],
  [500, '', '500 Broken', undefined],
])('a %i answer %s fails with a readable message', async (status, body, message, code) => {
  answerWith(status, body)
  await expect(http('/x')).rejects.toMatchObject({ name: 'ApiError', status, message, code })
})

test('a 401 ends the session, but not under /auth/ and not when it answers an older token', async () => {
  answerWith(401)
  await expect(http('/auth/me')).rejects.toThrow()
  expect(getToken()).toBe('first')

  const late = http('/conversations')
  signIn('second')
  await expect(late).rejects.toThrow()
  expect(getToken()).toBe('second')

  await expect(http('/conversations')).rejects.toThrow()
  expect([getToken(), localStorage.getItem('mirvox.auth.token')]).toEqual([null, null])
})

test('an answer asked for ahead goes once, soon, and only to the session that asked', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  let sent = 0
  vi.stubGlobal('fetch', async () => Response.json(++sent))

  askAhead(() => [http('/a'), http('/b'), http('/c')])
  expect([await http('/a'), await http('/a')]).toEqual([1, 4])
  expect(await http('/b', { headers: { authorization: 'Bearer other' } })).toBe(5)
  expect(await http('/b', { method: 'POST' })).toBe(6)
  signIn('second')
  expect(await http('/b')).toBe(7)
  signIn('first')
  vi.advanceTimersByTime(5000)
  expect(await http('/c')).toBe(8)
})

test('a request waits for the frame that is drawn first, but not for one that a hidden page never draws', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const frames: FrameRequestCallback[] = []
  vi.stubGlobal('requestAnimationFrame', (draw: FrameRequestCallback) => frames.push(draw))
  const sent = vi.fn(async () => Response.json(1))
  vi.stubGlobal('fetch', sent)

  drawFirst()
  void http('/a')
  await vi.advanceTimersByTimeAsync(50)
  expect(sent).not.toHaveBeenCalled()
  frames.pop()?.(0)
  await vi.advanceTimersByTimeAsync(1)
  expect(sent).toHaveBeenCalledOnce()

  drawFirst()
  void http('/b')
  await vi.advanceTimersByTimeAsync(100)
  expect(sent).toHaveBeenCalledTimes(2)
})
