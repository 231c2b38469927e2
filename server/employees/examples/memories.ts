import { beijingDate } from '@/core/rules/billing/beijing-days'
import type { App } from '../../app'
import { found } from '../../http/refusal'
import { conversations } from '../../seed/handles'
import { at, type Moment } from '../../seed/moment'
import { remember } from '../memories'
import type { MemoryRecord } from '../records'

type Note = [path: string, kind: string, updated: Moment, body: string, more?: Partial<MemoryRecord>]

const numbered = (length: number, line: (n: number) => string) =>
  Array.from({ length }, (_, index) => `- ${line(index + 1)}`).join('\n')

const inLaunch = { conversationId: conversations.launch, projectId: 'p-spring' }

// biome-ignore format: one memory a line
const NOTES: Record<string, Note[]> = {
  yan: [
    ['people/lin/tone.md', 'preference', '2d 15:16', '林晓不喜欢“匠心”“臻品”这类词；文案先说手感和用法。', { about: 'lin', pinned: true, conversationId: conversations.withWriter }],
    ['goods/kyusu.md', 'fact', '3d 10:40', '松烟急须的容量是 **180 ml**。旧包装上印的 160 ml 是错的，新页面不要沿用。', { editedBy: 'zhou' }],
    ['craft/detail-page.md', 'note', '6d 17:05', '# 详情页的写法\n\n一页只讲一件器物，按这个顺序：\n\n1. 拿在手里的感觉\n2. 适合泡什么茶\n3. 尺寸、容量与克重\n4. 釉色差异的说明\n\n手作器物每件略有不同，这句话放在参数表下面，不放标题里。'],
    ['projects/spring/shipping.md', 'decision', '1d 11:20', '包邮写在价格下面，偏远地区放小字。购物车里的提示也用同一句。', inLaunch],
    ['projects/spring/prices.md', 'observation', '4d 16:10', '周然上午改价，下午三点以后才定下来。价格相关的页面等三点后再动。', { ...inLaunch, about: 'zhou' }],
    ['private/lin/shoots.md', 'note', '1d 9:30', '月底前别排新的拍摄，先把十二件上完。', { privateOf: 'lin', conversationId: conversations.withWriter }],
    ['private/chen/drafts.md', 'preference', '5d 14:00', '给陈嘉禾的初稿先发私聊，她看过再进群。', { privateOf: 'chen', conversationId: 'c-chen-yan' }],
    ['MEMORY.md', 'note', '2d 3:00', '- [口吻](people/lin/tone.md)\n- [急须容量](goods/kyusu.md)\n- [详情页写法](craft/detail-page.md)\n- [包邮](projects/spring/shipping.md)\n- [去年的年礼](projects/gifts.md)'],
    ['archive/2/gifts.md', 'note', '9d 3:00', '年礼页面的落款用各家企业自己的名字。', { batch: beijingDate(-9) }],
  ],
  qing: [['people/lin/reports.md', 'preference', '1d 17:33', '给林晓的对账结果只列差异，并说明哪一笔需要她决定。', { about: 'lin', conversationId: conversations.withBookkeeper }]],
  mei: [['people/lin/gifts.md', 'preference', '33m', '客人买来送人的订单出了问题，林晓倾向于补发时多送一件小物。', { about: 'lin', conversationId: conversations.care }]],
  you: [
    ['kilns/two.md', 'observation', '1d 9:03', '二号窑上层比下层高约 12 度，青釉放下层成品率更高。'],
    ['kilns/log.md', 'fact', '2d 9:00', `# 历次烧成记录\n\n${numbered(900, (n) => `第 ${n} 窑：1280 度，保温 20 分钟`)}`],
    ['MEMORY.md', 'note', '1d 3:00', '- [二号窑的温差](kilns/two.md)'],
  ],
}

// biome-ignore format: one memory a line
const ENGLISH_NOTES: Record<string, Note[]> = {
  juniper: [
    ['people/maya/newsletter.md', 'preference', '1d 16:03', 'Maya wants the newsletter under 200 words.', { privateOf: 'maya', conversationId: conversations.englishWithEmployee }],
    ['coffees/guji.md', 'fact', '19m', 'The Guji is roasted lighter now: blueberry and black tea, best as filter.', { conversationId: conversations.englishGroup, projectId: 'p-menu' }],
    ['voice.md', 'decision', '12d 10:00', 'Taste first, origin second. No more than three tasting notes on a bag.', { pinned: true }],
  ],
}

// biome-ignore format: one memory a line
const untidyNotes = (): Record<string, Note[]> => ({
  'lab-asleep': [['kilns/night.md', 'fact', '3d 23:10', '夜里零点以后窑温每小时记一次，其余时间两小时记一次。']],
  yan: [['private/lu/handover.md', 'note', '70d 18:00', '陆青交接时说，旧图库里带水印的图不要再用。', { privateOf: 'lu', conversationId: 'c-lu-yan' }]],
  you: [
    ['glazes/tests.md', 'observation', '5d 16:20', `# 试釉记录\n\n${numbered(240, (n) => `第 ${n} 号试片：发色正常，无缩釉`)}`],
    ['MEMORY.md', 'note', '1d 3:00', `- [二号窑的温差](kilns/two.md)\n${numbered(210, (n) => `第 ${n} 窑已记入烧成记录`)}\n- [旧探头](kilns/probe.md)`],
  ],
})

export const exampleEmployee = ({ db }: App, id: string) => found(db.employees.get(id), id)

function addNotes(app: App, notes: Record<string, Note[]>): void {
  for (const [id, own] of Object.entries(notes)) {
    for (const [path, kind, updated, body, more] of own)
      remember(app, exampleEmployee(app, id), { path, kind, body, updatedAt: at(updated), ...more })
  }
}

export function addMemories(app: App): void {
  addNotes(app, NOTES)
  const stuck = { at: at('1d 3:00'), backup: 'kept' }
  app.db.employees.update(
    { id: 'yan' },
    { memory: { lastTidy: { at: at('9d 3:00'), outcome: 'done', backup: 'kept' } } },
  )
  app.db.employees.update(
    { id: 'you' },
    {
      memory: {
        onComputer: true,
        lastTidy: { ...stuck, outcome: 'restore-failed' },
        needsAttention: { ...stuck, why: 'write-failed' },
      },
    },
  )
  app.db.employees.update({ id: 'zhu' }, { memory: { onComputer: true } })
}

export const addEnglishMemories = (app: App) => addNotes(app, ENGLISH_NOTES)

/** And one employee whose computer must wake before its memory can be read. */
export function addUntidyMemories(app: App): void {
  addNotes(app, untidyNotes())
  app.db.employees.update({ id: 'lab-asleep' }, { memory: { onComputer: true } })
}
