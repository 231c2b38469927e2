// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { type BrandText, brandText } from '@/core/i18n'
import { askWhoseToken } from '@/core/session/whose-token'
import { ApiError } from '@/core/transport/api-error'
import { clearPendingInvite, takeArrival } from './address'
import { authErrorMessage } from './auth-errors'
import { desktopScreenFor, windowCanManage } from './desktop-mode'

afterEach(() => {
  clearPendingInvite()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  ['/login/a%2Fb/?e=a%2540b.example', { loginLink: { credential: 'a/b', email: 'a@b.example' } }, undefined],
  ['/login/abc', {}, undefined],
  ['/login/%E0%A4%A?e=a@b.example', {}, undefined],
  ['/login/abc?e=%25zz', {}, undefined],
  ['/invite/t1?x=1', { inviteToken: 't1' }, '/?x=1'],
  ['/#invite=t2&y=2', { inviteToken: 't2' }, '/#y=2'],
  ['/?invite=t3#y=2', { inviteToken: 't3' }, '/#y=2'],
  ['/invite/%?invite=%25', {}, undefined],
  ['/?waitlist=1&email=w&x=1#z', { waitlist: { email: 'w' } }, '/?x=1'],
  ['/?email=q#waitlist=1&email=w', { waitlist: { email: 'w' } }, '/?email=q'],
  ['/#suspended=1&email=s&reason=Late', { suspended: { email: 's', reason: 'Late' } }, '/'],
])('arriving at %s', (address, found, cleaned = address) => {
  history.replaceState(null, '', address)
  expect(takeArrival()).toMatchObject({ loginLink: null, inviteToken: null, waitlist: null, suspended: null, ...found })
  expect(location.pathname + location.search + location.hash).toBe(cleaned)
})

test.each([
  [new ApiError('', 429, 'login_rate_limited'), 'kovra.auth.rateLimited'],
  [new ApiError('', 400, 'login_credential_invalid'), 'kovra.auth.codeInvalid'],
  [new ApiError('ERR_ in a refusal', 400), 'kovra.auth.codeInvalid'],
  [new ApiError('', 502), 'kovra.auth.unreachable'],
  [new TypeError('Load failed'), 'kovra.auth.unreachable'],
] as const)('a failed sign-in blames the person only when it should: %o', (error, key) => {
  const t = ((wanted) => brandText('en', wanted as typeof key)) as BrandText
  expect(authErrorMessage(error, t, 'kovra.auth.codeInvalid')).toBe(t(key))
})

test('an outage is asked about again after 2, 4, 8, 16, 30 s, and at once when the network returns', async () => {
  vi.useFakeTimers({ now: 0 })
  const asked: number[] = []
  vi.stubGlobal('fetch', async () => new Response('', { status: asked.push(Date.now() / 1000) < 7 ? 503 : 401 }))
  const onRefusal = vi.fn()
  askWhoseToken('t', { onAnswer() {}, onRefusal })
  await vi.advanceTimersByTimeAsync(61_000)
  expect(onRefusal).not.toHaveBeenCalled()
  window.dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(100_000)
  expect(asked).toEqual([0, 2, 6, 14, 30, 60, 61])
  expect(onRefusal).toHaveBeenCalledOnce()
})

test.each([
  [{}, false, undefined, 'purpose', false],
  [{ paired: true }, false, undefined, 'workspace', false],
  [{}, true, 'admin', 'workspace', true],
  [{ hostMode: true }, false, undefined, 'host-console', true],
  [{ purpose: 'host' }, true, 'member', 'host-console', false],
  [{ purpose: 'workspace', hostMode: true }, true, 'member', 'workspace', false],
] as const)('an agent host that says %o, signed in: %s as %s', (said, signedIn, role, screen, canManage) => {
  const status = { installed: false, paired: false, ...said }
  expect(desktopScreenFor({ bridge: true, status, signedIn, workbenchOpen: false })).toBe(screen)
  expect(windowCanManage(screen, signedIn, role)).toBe(canManage)
})
