import { expect, test } from 'vitest'
import type { WechatComputer, WechatEmployeeGrantState, WechatGrant } from '@/core/api/channels/wechat'
import { isGrantSavable, obstacleOf } from './rules'

const reportedAt = '2026-03-01T00:00:00Z'
const sound = { reportedAt, compatible: true, loggedIn: true, accountRef: 'shop', missingPrograms: [] }

test.each<[change: Partial<WechatComputer>, age: number, obstacle: string | null]>([
  [{}, 120_000, null],
  [{}, 120_001, '等待电脑上报最新状态'],
  [{}, -1, '等待电脑上报最新状态'],
  [{ reportedAt: null }, 0, '等待电脑上报最新状态'],
  [{ missingPrograms: ['wechat', 'other'] }, 999_999, '这台电脑尚未检测到：官方微信、other，请联系平台安装'],
  [{ compatible: false, loggedIn: false }, 0, '微信或工具版本尚未通过兼容性检查'],
  [{ accountRef: null }, 0, '请打开员工电脑上的正式微信并确认登录'],
])('binding %j, reported %i ms ago', (change, age, obstacle) => {
  expect(obstacleOf({ ...sound, ...change } as WechatComputer, Date.parse(reportedAt) + age)).toBe(obstacle)
})

test('a grant names only operations and chats that are still there', () => {
  const state = { platformEnabled: true, ready: true, eligibleOperations: ['query'], chats: [{ ref: 'a' }] }
  const changes: Partial<WechatGrant>[] = [
    {},
    { operations: ['query', 'send'] },
    { chatRefs: ['a', 'gone'] },
    { chatRefs: [] },
  ]
  expect(
    changes.map((change) =>
      isGrantSavable(state as WechatEmployeeGrantState, { operations: ['query'], chatRefs: ['a'], ...change }),
    ),
  ).toEqual([true, false, false, false])
})
