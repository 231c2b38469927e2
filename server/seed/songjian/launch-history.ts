import type { Line } from '../chat'
import type { Moment } from '../moment'

const pieces = [
  { name: '青釉盖碗', grams: 172, price: 268, stock: 120, flaw: '盖子略紧', fix: '盖径收了半毫米', line: '口沿外撇，出汤不烫手' },
  { name: '松烟急须', grams: 246, price: 468, stock: 60, flaw: '断水不够利落', fix: '壶嘴削薄了一圈', line: '侧把顺着手腕，单手就能倒尽' },
  { name: '竹节公道杯', grams: 158, price: 188, stock: 120, flaw: '竹节处积釉', fix: '改成吹釉了', line: '两道竹节，正好是手指停的地方' },
  { name: '月白品茗杯', grams: 52, price: 68, stock: 480, flaw: '杯壁偏厚', fix: '又修薄了一刀', line: '三口的量，汤色看得清' },
  { name: '青釉壶承', grams: 388, price: 228, stock: 80, flaw: '盘面有点翘', fix: '阴干多放了两天', line: '接得住淋壶的水，也放得下点心' },
  { name: '松烟茶叶罐', grams: 296, price: 258, stock: 70, flaw: '盖口漏气', fix: '加了一层锡纸垫', line: '装二两岩茶，刚好喝一个月' },
  { name: '竹节茶则', grams: 48, price: 88, stock: 150, flaw: '边缘刮手', fix: '素烧后多磨了一遍', line: '条索再长，也能顺着滑进壶里' },
  { name: '月白建水', grams: 342, price: 198, stock: 50, flaw: '倒水会溅', fix: '口往里收了一点', line: '口小腹深，倒水没有声音' },
  { name: '青釉盖置', grams: 44, price: 48, stock: 200, flaw: '放急须的盖不稳', fix: '顶面压了个浅窝', line: '给壶盖一个落脚的地方' },
  { name: '柿釉主人杯', grams: 118, price: 158, stock: 100, flaw: '颜色深浅差得多', fix: '都挪到窑中层烧', line: '每只颜色都不一样，认得出自己那只' },
  { name: '松烟杯托', grams: 76, price: 58, stock: 300, flaw: '会粘杯底', fix: '中间留了一圈涩胎', line: '端起杯子，托不会跟着起来' },
  { name: '月白花插', grams: 134, price: 128, stock: 60, flaw: '重心偏高', fix: '底加厚了三毫米', line: '只插一枝，茶席就有了季节' },
]

type Exchange = (piece: (typeof pieces)[number]) => [authorId: string, text: string][]

/** Each piece goes through every round; the ways to say it take turns. */
const rounds: [daysAgo: number, ways: Exchange[]][] = [
  [
    16,
    [
      ({ name, flaw }) => [
        ['gu', `${name}的样出来了。`],
        ['chen', `试了一下，${flaw}，别的都好。`],
        ['gu', '我再改一版。'],
      ],
      ({ name, flaw }) => [
        ['chen', `${name}拿到了，器形是对的，就是${flaw}。`],
        ['lin', '我也觉得。顾师傅看看好不好改？'],
        ['gu', '好改，下一窑带上。'],
      ],
      ({ name, flaw }) => [
        ['lin', `${name}我带回家用了两天，${flaw}。`],
        ['chen', '图纸上没看出来，我记到修改单里。'],
        ['gu', '知道了，是老毛病。'],
      ],
    ],
  ],
  [
    14,
    [
      ({ name, fix, grams }) => [
        ['gu', `${name}第二版，${fix}。`],
        ['chen', `这回对了，${grams} 克。`],
        ['lin', '定稿。'],
      ],
      ({ name, fix, grams }) => [
        ['chen', `${name}复样看过了，${fix}，手感好很多。`],
        ['zhou', '克重给我一下，要算运费。'],
        ['chen', `${grams} 克，不含盒。`],
      ],
    ],
  ],
  [
    12,
    [
      ({ name, stock }) => [
        ['he', `${name}大货出窑，合格 **${stock}** 件。`],
        ['gu', '微瑕的另放了一架，留给市集。'],
      ],
      ({ name, stock }) => [
        ['gu', `${name}烧好了，挑出来 ${stock} 件。`],
        ['shen', '给我留两件最好的，明天拍。'],
      ],
      ({ name }) => [
        ['chen', `${name}的大货我抽了十件，和定稿样一致。`],
        ['he', '那我下午来拉。'],
      ],
    ],
  ],
  [
    10,
    [
      ({ name, line }) => [
        ['yan', `${name}的第一句：\n\n> ${line}。`],
        ['lin', '可以，就这么写。'],
        ['shen', '那主图我照着这句拍。'],
      ],
      ({ name, line }) => [
        ['shen', `${name}拍完了，主图一张、细节四张。`],
        ['yan', `收到。配的文案是“${line}”。`],
        ['chen', '贴切。'],
      ],
      ({ name, line }) => [
        ['lin', `${name}别写工艺，写怎么用。`],
        ['yan', `改成这样：**${line}**。`],
        ['lin', '好多了。'],
      ],
    ],
  ],
  [
    8,
    [
      ({ name, price, stock }) => [
        ['qing', `${name}按成本表建议定 **¥${price}**。`],
        ['lin', `行，首批备 ${stock} 件。`],
      ],
      ({ name, price, stock }) => [
        ['he', `${name}入库 ${stock} 件，都点过了。`],
        ['zhou', `后台建好了，先填 ¥${price}。`],
      ],
    ],
  ],
  [
    6,
    [
      ({ name }) => [
        ['yan', `${name}的详情页排好了，请过目。`],
        ['zhou', '手机上看过，没问题。'],
      ],
      ({ name, grams }) => [
        ['he', `${name}试装了一盒，连包装 ${grams + 310} 克，一米高摔了三次都没事。`],
        ['chen', '那内托就不改了。'],
      ],
    ],
  ],
]

/** The two weeks in which twelve pieces went from first sample to product page. */
export const launchHistory = (): Line[] =>
  rounds.flatMap(([daysAgo, ways]) =>
    pieces.flatMap((piece, index) =>
      (ways[index % ways.length]?.(piece) ?? []).map(([authorId, text], turn): Line => {
        const when: Moment = `${daysAgo - Math.floor(index / 6)}d ${9 + (index % 6)}:${10 + index * 2 + turn * 3}`
        return [when, authorId, text]
      }),
    ),
  )
