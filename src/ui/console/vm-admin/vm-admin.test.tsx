import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VmAdminCredentialsGate } from './vm-admin-credentials'

const api = vi.hoisted(() => ({ base: '/base', list: vi.fn(), set: vi.fn(), reveal: vi.fn() }))
vi.mock('@/core/api/computers/vm-admin', () => ({ vmAdminApi: () => api }))

const secret = { username: 'kovra-admin', password: 'the-password', operationId: 'first' }
const vm = { vmId: 'vm', name: 'Mac', supported: true, hostReachable: true, canReplaceConflict: false }
const listWith = (operationId: string) => ({
  enabled: true,
  vms: [{ ...vm, credential: { username: 'kovra-admin', state: 'ready', operationId } }],
})

const press = (name: string) => act(async () => fireEvent.click(screen.getByRole('button', { name })))
const isShown = () => document.body.textContent.includes(secret.password)

function leaveTheTab() {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  fireEvent(document, new Event('visibilitychange'))
}

beforeEach(async () => {
  vi.useFakeTimers()
  api.list.mockResolvedValue(listWith('first'))
  api.reveal.mockResolvedValue(secret)
  await act(async () => render(<VmAdminCredentialsGate platformCompanyId="company" vmId="vm" />))
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each<[string, () => unknown]>([
  ['a minute has passed', () => act(() => vi.advanceTimersByTime(60_000))],
  ['the tab is left', leaveTheTab],
  ['it is asked to', () => press('隐藏密码')],
  ['the form opens', () => press('重设密码')],
  ['somebody has set another', () => api.list.mockResolvedValue(listWith('second')) && press('刷新状态')],
])('a password is hidden when %s', async (_, happen) => {
  await press('查看密码')
  expect(isShown()).toBe(true)
  await happen()
  expect(isShown()).toBe(false)
})

test('a slow answer shows no password once the tab was left', async () => {
  let answer = () => {}
  api.reveal.mockReturnValue(new Promise((resolve) => (answer = () => resolve(secret))))
  await press('查看密码')
  leaveTheTab()
  await act(async () => answer())
  expect(isShown()).toBe(false)
})
