import type { WechatChat, WechatComputer, WechatEmployeeGrantState, WechatGrant } from '@/core/api/channels/wechat'
import { lookUp } from '@/core/rules/values'

const FRESH_MS = 120_000

const WechatSourceLabels = { wechat: '官方微信', 'kovra-wechat': '珂沃微信组件' }
export const WechatOperationLabels = { query: '查询消息', export: '导出资料', send: '发送消息和附件' }

/** What keeps the computer's account from being bound, if anything does. */
export function obstacleOf(computer: WechatComputer, now = Date.now()): string | null {
  const missing = computer.missingPrograms.map((program) => lookUp(WechatSourceLabels, program) ?? program)
  const age = now - Date.parse(computer.reportedAt ?? '')
  if (missing.length > 0) return `这台电脑尚未检测到：${missing.join('、')}，请联系平台安装`
  if (!(age >= 0 && age <= FRESH_MS)) return '等待电脑上报最新状态'
  if (!computer.compatible) return '微信或工具版本尚未通过兼容性检查'
  return computer.loggedIn && computer.accountRef ? null : '请打开员工电脑上的正式微信并确认登录'
}

/** Chats of the same name are told apart by the ends of their references. */
export function labelChats(chats: WechatChat[]) {
  const counts = new Map<string, number>()
  for (const { name } of chats) counts.set(name, (counts.get(name) ?? 0) + 1)
  return chats.map(({ ref, name, kind }) => ({
    ref,
    name,
    label: `${name} · ${kind === 'group' ? '群聊' : '联系人'}${counts.get(name) === 1 ? '' : ` · ${ref.slice(-8)}`}`,
  }))
}

export const isGrantSavable = (state: WechatEmployeeGrantState, { operations, chatRefs }: WechatGrant) =>
  state.platformEnabled &&
  state.ready &&
  operations.length > 0 &&
  operations.every((operation) => state.eligibleOperations.includes(operation)) &&
  chatRefs.length > 0 &&
  chatRefs.every((chosen) => state.chats.some(({ ref }) => ref === chosen))
