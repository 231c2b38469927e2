// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useCompanyRole } from './company-role'
import { useFeatureFlag, useFeatures, useFeaturesUsable } from './features'
import { holdRequests } from './held-server.fixture'

const server = holdRequests()
const ASK = 'GET /kovra/features'
const { load } = useFeatures.getState()

function read<Value>(hook: () => Value): Value {
  const { result, unmount } = renderHook(hook)
  unmount()
  return result.current
}

test('an attempt that times out is repeated, and the first answer to any of them counts', async () => {
  const isOn = () => read(() => useFeatureFlag('kovra_phone'))
  void load()
  const late = await server.take(ASK)
  await vi.advanceTimersByTimeAsync(3300)
  await late.answer({ flags: { kovra_phone: true } })
  expect(isOn()).toBe(true)
  await server.answer(ASK, { flags: {} })
  expect(isOn()).toBe(true)

  void load()
  const slow = await server.take(ASK)
  await vi.advanceTimersByTimeAsync(3300)
  await server.answer(ASK, { role: 'admin', flags: { kovra_phone: true, kovra_wechat: 1 } })
  await slow.answer({ flags: {} })
  expect(read(() => [useFeatureFlag('kovra_phone'), useFeatureFlag('kovra_wechat')])).toEqual([true, false])
  expect(read(useCompanyRole), 'the membership outranks the answer').toBe('member')
})

test('after five failures only a company known on this device opens', async () => {
  async function failAlways() {
    void load()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(server.waiting()).toHaveLength(5)
    for (const line of server.waiting()) await server.take(line)
    expect(useFeatures.getState()).toMatchObject({ status: 'error', flags: {} })
  }
  await failAlways()
  expect(read(useFeaturesUsable)).toBe(false)

  void load()
  await server.answer(ASK, { flags: { kovra_phone: true } })
  await failAlways()
  expect(read(useFeaturesUsable)).toBe(true)

  void useFeatures.getState().refresh()
  await server.answer(ASK, { flags: { kovra_phone: true } })
  expect(
    read(() => useFeatureFlag('kovra_phone')),
    'the server is back',
  ).toBe(true)
})

test('an open window keeps its features until a refresh has brought the new ones', async () => {
  const phone = () => read(() => [useFeaturesUsable(), useFeatureFlag('kovra_phone')])
  void load()
  await server.answer(ASK, { flags: { kovra_phone: true } })
  for (const [status, flags, on] of [
    [503, {}, true],
    [200, {}, false],
  ] as const) {
    void useFeatures.getState().refresh()
    expect(phone()).toEqual([true, true])
    await server.answer(ASK, { flags }, status)
    expect(phone()).toEqual([true, on])
  }
})
