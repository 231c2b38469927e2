import type { Chat, Line } from '../chat'
import { conversations } from '../handles'

const cities = ['杭州', '成都', '上海', '泉州', '北京', '苏州', '广州', '长沙', '昆明', '青岛', '西安']
const surnames = ['王', '许', '宋', '梁', '叶', '苏', '韩', '唐', '程', '孟', '江', '白', '方']
const onSale = ['粗陶饭碗', '月白马克杯', '柿釉浅盘', '松烟筷架', '青釉汤碗', '手捏花器', '白瓷小碟']
const onPresale = ['青釉盖碗', '松烟急须', '竹节公道杯', '青釉盖碗', '柿釉主人杯', '月白品茗杯', '松烟茶叶罐']

const pick = (list: string[], index: number) => list[index % list.length]

function orderLine(index: number): [authorId: string, text: string] {
  const order = `SJ-${20_100 + index}`
  const city = pick(cities, index * 7)
  if (index % 30 === 29) return ['he', `今天的 ${22 + (index % 7)} 件都交给快递了。`]
  if (index % 17 === 9) return ['mei', `${order} 的客人想改地址，已经联系${city}的网点。`]
  if (index % 11 === 5) return ['mei', `${order} 要礼品包装，**不放价签**。`]
  return ['mei', `新订单 ${order}：${pick(onSale, index * 3)} × ${1 + ((index * index) % 4)}，发往${city}。`]
}

function presaleLine(index: number): string {
  const customer = `${pick(cities, index * 3)}的${pick(surnames, index * 5)}${index % 3 ? '女士' : '先生'}`
  const piece = pick(onPresale, index * 2)
  if (index % 20 === 19) return `到现在回复了 **${index + 1}** 位，问得最多的是${piece}。`
  return index % 6 === 4 ? `${customer}想先看${piece}的实拍，已经发过去了。` : `${customer}预订了${piece}。`
}

/** Two long histories, as employees write them who report every order. */
export const feeds = (): Chat[] => [
  {
    id: conversations.orders,
    title: '订单与发货',
    topic: '每一单都会报到这里，建议免打扰',
    members: ['he', 'lin', 'zhou', 'mei'],
    marks: { lin: { muted: true, unread: 150 }, zhou: { muted: true } },
    lines: Array.from({ length: 600 }, (_, index): Line => {
      const minutes = 9 * 60 + (index % 30) * 17
      return [`${21 - Math.floor(index / 30)}d ${Math.floor(minutes / 60)}:${minutes % 60}`, ...orderLine(index)]
    }),
  },
  {
    id: conversations.presale,
    title: '老客预售回访',
    members: ['chen', 'lin', 'zhou', 'mei'],
    pulledBy: 'mei',
    projectId: 'p-spring',
    marks: { lin: { unread: 1 }, zhou: { unread: 120 } },
    lines: [
      ['2d 9:00', 'mei', '老客的回复比预想的多，我拉了这个群，逐条记在这里，不用每条都看。'],
      ...Array.from({ length: 118 }, (_, index): Line => [`2d ${10 + Math.floor(index / 15)}:${(index % 15) * 4}`, 'mei', presaleLine(index)]),
      ['2d 18:10', 'mei', '今天的回访结束，共 94 位预订，松烟急须最抢手。'],
    ],
  },
]
