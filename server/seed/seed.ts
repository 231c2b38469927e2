import type { App } from '../app'
import { addChats, joined } from './chat'
import { companies, conversations } from './handles'
import { addSongjian } from './songjian/company'
import { directChats } from './songjian/direct-chats'

/** Fills an empty store with the example companies; times are counted back from now. */
export function seed(app: App): void {
  if (app.db.users.all().length > 0) return
  addSongjian(app)
  addChats(app, companies.songjian, [
    ...directChats(),
    {
      id: conversations.care,
      title: '客服与售后',
      members: ['lin', 'he', 'mei', 'zhou', 'guan'],
      lines: [joined('3d 9:00', 'mei', 'lin')],
    },
    { id: conversations.empty, title: '秋季选题', members: ['lin', 'zhou'], lines: [] },
  ])
}
