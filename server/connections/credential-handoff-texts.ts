// What the server itself says about a handoff.
import type { App } from '../app'
import { inLanguageOf, inReadersLanguage } from '../company/language'
import { nameOf } from '../company/participants'
import type { Call } from '../http/route'
import type { CredentialRequestRecord } from './records'

const english = {
  title: (system: string, replaces: boolean, employee?: string) =>
    `${replaces ? 'Replace' : 'Enter'} ${employee ? `${employee}’s account on` : 'the shared account of'} ${system}`,
  ask: 'Could you enter this account for us? Please type it into the card, not into the chat.',
  passed: 'Saved; it passed its test.',
  savedUnverified: 'Saved; it will be tested from the digital employee’s computer.',
  rejected: (left: number) => `The system did not accept it; nothing was saved. Attempts left: ${left}.`,
  tooManyAttempts: 'The system refused it three times, so this card is closed. Ask for a new one.',
  ended: { done: 'Entered', failed: 'Could not be completed', expired: 'Expired', withdrawn: 'Withdrawn' },
}

const chinese: typeof english = {
  title: (system, replaces, employee) =>
    `${replaces ? '更换' : '录入'}${employee ? `${employee}在「${system}」的账号` : `「${system}」的共用账号`}`,
  ask: '麻烦录入一下这个账号。请填在卡片里，不要发在聊天中。',
  passed: '已保存，连接测试通过。',
  savedUnverified: '已保存，稍后从数字员工的电脑上测试。',
  rejected: (left) => `系统没有接受这个账号，未保存。还可以再试 ${left} 次。`,
  tooManyAttempts: '连续三次没有通过测试，这张卡片已关闭。请让管理员重新发起。',
  ended: { done: '已录入', failed: '未能完成', expired: '已过期', withdrawn: '已撤回' },
}

type Texts = typeof english

/** For a chat, which many read. */
export const handoffTextsOf = (app: App, companyId: string) => inLanguageOf(app, companyId, english, chinese)
export const handoffTextsFor = (call: Call) => inReadersLanguage(call, english, chinese)

export function handoffTitleOf(app: App, texts: Texts, { connectionId, agentId, replaces }: CredentialRequestRecord) {
  const system = app.db.connections.get(connectionId)?.name ?? ''
  return texts.title(system, replaces, agentId ? nameOf(app, agentId) : undefined)
}

export const MAX_REJECTIONS = 3

export function handoffResultOf({ rejected, ...texts }: Texts, { result, rejections }: CredentialRequestRecord) {
  if (result === 'rejected') return rejected(MAX_REJECTIONS - rejections)
  return result && texts[result]
}
