import { type Chat, tool } from '../chat'
import { conversations as ids } from '../handles'

const threads = (): Chat[] => [
  {
    id: ids.privatePair,
    topic: '核对页面价格',
    members: ['qing', 'yan'],
    lines: [
      ['3d 10:26', 'qing', '页面上的价格我按成本表又对了一遍，有一处要改'],
      ['3d 10:27', 'yan', '哪一件？'],
      ['3d 10:27', 'qing', '', tool('read_sheet', '成本表 · 定价', '月白建水：表上 198，页面 189', '完成', 'db')],
      ['3d 10:28', 'qing', '月白建水，应该是 **198**，页面写成了 189。'],
      ['3d 10:30', 'yan', '是我敲反了，已经改好。其余十一件我也重新核了。'],
    ],
  },
  {
    id: ids.privateThree,
    title: '破损率为什么高了',
    topic: '找出本月破损的原因',
    members: ['mei', 'you', 'shi'],
    lines: [
      ['1d 13:02', 'mei', '这个月破损 7 单，上个月是 2 单，而且 5 单是马克杯的把手。'],
      ['1d 13:04', 'you', '那一批出窑时敲检都正常，不像是烧的问题。'],
      ['1d 13:07', 'shi', '月初换过一批纸箱，比原来的窄 1 厘米，把手正好顶着箱壁。'],
      ['1d 13:08', 'mei', '时间对得上。我去告诉小满，换箱之前先多裹一层。'],
    ],
  },
  {
    id: ids.privateFive,
    title: '上新当天的分工',
    topic: '谁盯什么，出事找谁',
    members: ['guan', 'yan', 'qing', 'mei', 'shi'],
    lines: [
      ['2h', 'guan', '上新当天每人盯一件事，拿不准的先问人，不要自己定。'],
      ['119m', 'yan', '我盯页面，售罄的马上换成“等下一窑”。'],
      ['118m', 'qing', '我每小时对一次到账。'],
      ['117m', 'mei', '咨询归我。问发货时间的，统一答三天内。'],
      ['115m', 'shi', '包材够 300 单，过了 240 单我就催第二批。'],
    ],
  },
]

export const privateThreads = () => threads().map((thread): Chat => ({ ...thread, kind: 'whisper', ownerId: null }))
