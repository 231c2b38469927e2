import type { App } from '../app'
import { directChat } from '../messaging/post'
import { companies, conversations, employees, people } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import { addLogin, askForLogin } from './requests'
import { loginTextsOf } from './texts'

function base(app: App): void {
  const companyId = companies.songjian
  const shop = { ...loginTextsOf(app, companyId).site, agentId: employees.care.id }
  const ended = { id: 'login-shop', status: 'done', finishedBy: people.admin.id, createdAt: at('6d 9:15') } as const
  addLogin(app, { id: conversations.everyone, companyId }, { ...shop, ...ended })
  // Owners and admins aren't in this chat, and reach it from their to-do list.
  askForLogin(app, directChat(app, companyId, people.photographer.id, employees.care.id), {
    agentId: employees.care.id,
    origin: 'https://notes.market.example',
    title: '集市笔记创作中心',
    reason: '要回复新品照片下面的留言，登录时出现了滑块验证。',
    slider: true,
    needsDesktop: true,
    createdAt: at('50m'),
  })
}

function harbor(app: App): void {
  const { id: agentId } = employees.englishBookkeeper
  const chat = directChat(app, companies.harbor, people.englishOwner.id, agentId)
  askForLogin(app, chat, { ...loginTextsOf(app, companies.harbor).site, agentId })
}

export const examples: Examples = { base, harbor }
