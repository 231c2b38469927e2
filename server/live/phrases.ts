// What employees say in calls and convenes, and what they take a person to have said.
import type { ToolActivity } from '@/core/api/live/call-wire'
import type { App } from '../app'
import { inLanguageOf } from '../company/language'

export interface Exchange {
  heard: string
  /** What was taken down at first. */
  misheard?: string
  lookup?: Pick<ToolActivity, 'kind' | 'label'>
  answer: string
}

type Several<Item> = [Item, ...Item[]]

interface Phrases {
  greeting(employee: string): string
  exchanges: Several<Exchange>
  lookups: Omit<ToolActivity, 'id'>[]
  tasks: Several<{ title: string; details: string }>
  noted(text: string): string
  notFound(label: string): string
  offer: string
  pondering: string
  goodbye: string
  summary(person: string, employee: string, lines: number, tasks: number): string
  finished(title: string): string
  statements: Several<(topic: string) => string>
  decision(topic: string, names: string[]): { headline: string; body: string }
}

const english: Phrases = {
  greeting: (employee) => `Hello, this is ${employee}. What shall we look at today?`,
  exchanges: [
    {
      heard: 'How far along are this week’s orders?',
      lookup: { kind: 'connector', label: 'This week’s orders' },
      answer: 'Most have shipped. Three are still waiting for an address.',
    },
    {
      heard: 'What did we agree on for returns?',
      misheard: 'What did we agree on for retunes?',
      lookup: { kind: 'rule', label: 'Returns policy' },
      answer: 'Breakage is replaced at once; anything else within seven days.',
    },
    {
      heard: 'Is the new price list ready to go out?',
      lookup: { kind: 'document', label: 'Price list' },
      answer: 'The draft is done. Two lines still need your word.',
    },
  ],
  lookups: [
    { kind: 'knowledge', label: 'Packing guide', state: 'done' },
    { kind: 'messages', label: 'Refund fees', state: 'empty' },
    { kind: 'connector', label: 'Stock levels', state: 'failed' },
    { kind: 'files', label: 'Last month’s statement', state: 'done' },
  ],
  tasks: [
    { title: 'List the orders that lack an address', details: 'With the customer and how long each has waited.' },
    { title: 'Check last month’s fees', details: 'Compare the statement with the ledger and mark what differs.' },
  ],
  noted: (text) => `Got it, I have noted “${text}”.`,
  notFound: (label) => `Not found: ${label}`,
  offer: 'I can take that on as a piece of work.',
  pondering: 'Going through the figures',
  goodbye: 'That’s all from me. Goodbye.',
  summary: (person, employee, lines, tasks) =>
    `${person} and ${employee} exchanged ${lines} ${lines === 1 ? 'line' : 'lines'}; ${tasks === 1 ? 'one task was' : `${tasks || 'no'} tasks were`} handed over.`,
  finished: (title) => `“${title}”, from our call, is done.`,
  statements: [
    (topic) => `On “${topic}”: let us settle what must be ready this week, and leave the rest for later.`,
    () => 'Agreed. I will check my figures first, so that nobody builds on an old number.',
    () => 'I will gather the open questions and bring them to a person in one message.',
  ],
  decision: (topic, names) => ({
    headline: `Next steps for “${topic}”`,
    body: `This week’s items come first. ${new Intl.ListFormat('en').format(names)} will report in the chat.`,
  }),
}

const chinese: Phrases = {
  greeting: (employee) => `你好，我是${employee}。今天想一起看看什么事？`,
  exchanges: [
    {
      heard: '这周的订单发得怎么样了？',
      lookup: { kind: 'connector', label: '本周订单' },
      answer: '大部分已经发出，还有三单在等收货地址。',
    },
    {
      heard: '破损补发是怎么定的？',
      misheard: '破损不发是怎么定的？',
      lookup: { kind: 'rule', label: '售后规则' },
      answer: '破损的当天补发，其他情况七天内可以退换。',
    },
    {
      heard: '新的价目表可以发了吗？',
      lookup: { kind: 'document', label: '价目表' },
      answer: '草稿已经写好，还有两行等你确认。',
    },
  ],
  lookups: [
    { kind: 'knowledge', label: '包装规范', state: 'done' },
    { kind: 'messages', label: '退款手续费', state: 'empty' },
    { kind: 'connector', label: '库存数量', state: 'failed' },
    { kind: 'files', label: '上月银行流水', state: 'done' },
  ],
  tasks: [
    { title: '列出还缺收货地址的订单', details: '写上客人是谁、已经等了多久。' },
    { title: '补查上月的手续费差额', details: '把流水和账目逐笔对上，标出不一致的。' },
  ],
  noted: (text) => `好，「${text}」我记下了。`,
  notFound: (label) => `没查到：${label}`,
  offer: '这件事可以交给我去做。',
  pondering: '在对数字',
  goodbye: '我这边没有别的事了，再见。',
  summary: (person, employee, lines, tasks) =>
    `${person}和${employee}一共说了 ${lines} 句，${tasks ? `交办了 ${tasks} 件事` : '没有交办事情'}。`,
  finished: (title) => `通话里交给我的「${title}」做完了。`,
  statements: [
    (topic) => `关于「${topic}」：先定下这周必须完成的，其余的往后排。`,
    () => '同意。我先把手里的数字核一遍，免得大家照着旧数做。',
    () => '还没定的问题我来汇总，一次问清楚。',
  ],
  decision: (topic, names) => ({
    headline: `「${topic}」的下一步`,
    body: `先做这周必须完成的事项，${names.join('、')}做完后在群里回复。`,
  }),
}

export const phrasesOf = (app: App, companyId: string) => inLanguageOf(app, companyId, english, chinese)

/** Goes round the list. */
export const inTurn = <Item>(list: Several<Item>, count: number) => list[count % list.length] ?? list[0]
