import { act, fireEvent, render } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useSession } from '@/core/session/session'
import { type Computer, useComputers } from '@/core/stores/computers'
import { Avatar, AvatarStack } from './avatar'
import { clearAvatarCache, invalidateAvatar } from './avatar-cache'
import type { AvatarSubject } from './avatar-face'
import { GroupAvatar } from './group-avatar'
import { PeopleStack } from './person-avatar'

const lin: AvatarSubject = { id: 'lin', kind: 'human', name: 'Lin', initial: 'L', avatarBg: 'teal', status: 'waiting' }
const pictured = { ...lin, avatarUrl: '/lin.jpg' }
const crowd = (count: number) => Array.from({ length: count }, (_, index) => ({ ...lin, id: `p${index}` }))
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
/** Until the page is idle, when pictures are asked for. */
const rest = () => pass(200)
const pictures = () => [...document.querySelectorAll('img')]
const sources = () => new Set(pictures().map((picture) => picture.getAttribute('src')))

const download = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  let made = 0
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => `blob:${++made}`)
  download.mockReset().mockResolvedValue({ ok: true, blob: async () => ({ type: 'image/jpeg' }) })
  vi.stubGlobal('fetch', download)
  clearAvatarCache()
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('fifty avatars load one picture, and one more when it has changed', async () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL')
  render(crowd(50).map(({ id }) => <Avatar key={id} p={pictured} />))
  expect(pictures()).toHaveLength(0)
  await rest()
  expect([download.mock.calls.length, pictures().length, sources()]).toEqual([1, 50, new Set(['blob:1'])])

  invalidateAvatar('lin')
  await pass(4999)
  expect([download.mock.calls.length, sources()]).toEqual([2, new Set(['blob:2'])])
  expect(revoke).not.toHaveBeenCalled()
  await pass(1)
  expect(revoke).toHaveBeenCalledWith('blob:1')
})

test('a picture that fails leaves the initial, is tried three times more, and again when the network is back', async () => {
  download.mockRejectedValue(new TypeError('offline'))
  const { container } = render(<Avatar p={pictured} />)
  await rest()
  for (const wait of [500, 1000, 1500, 60_000]) {
    expect(sources()).toEqual(new Set(['/lin.jpg']))
    for (const picture of pictures()) fireEvent.error(picture)
    await pass(wait - 1)
    expect([container.textContent, pictures().length]).toEqual(['L', 0])
    await pass(1)
  }
  expect(pictures()).toHaveLength(0)
  fireEvent(window, new Event('online'))
  expect(pictures()).toHaveLength(1)
})

const employee: AvatarSubject = { ...lin, id: 'yan', kind: 'agent', status: 'working', computerId: 'pc' }

test.each([
  ['I am available', lin, undefined, true, 'avail'],
  ['its computer is off', employee, { kind: 'local', status: 'offline' }, true, 'resting'],
  ['a busy computer is on', employee, { kind: 'local', status: 'busy' }, true, 'working'],
  ['the cloud is never off', employee, { kind: 'cloud', status: 'offline' }, true, 'working'],
  ['the computers are still loading', employee, undefined, false, 'working'],
  ['its computer is gone', employee, undefined, true, 'resting'],
])('presence: %s', (_, p, computer, loaded, light) => {
  useSession.setState({ user: { id: 'lin', name: 'Lin', email: '' } })
  useComputers.setState({ byId: computer ? { pc: computer as Computer } : {}, loaded })
  expect(
    render(<Avatar p={p} />)
      .container.querySelector('i')
      ?.getAttribute('style'),
  ).toContain(`--${light}`)
})

test.each([
  ['LLLLLL', () => <GroupAvatar ps={crowd(6)} />],
  ['LLLLL+2', () => <GroupAvatar ps={crowd(7)} />],
  ['LLLL+2', () => <AvatarStack ps={crowd(6)} />],
  ['LLL+7', () => <PeopleStack people={crowd(3)} total={10} />],
])('whoever finds no room is counted: %s', (shown, Faces) => {
  expect(render(<Faces />).container.textContent).toBe(shown)
})
