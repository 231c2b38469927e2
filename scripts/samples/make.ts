// `npm run samples` writes the example files that show each kind of preview anew. The recording and the film need ffmpeg.
import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { pdf } from './pdf'
import { type Row, workbook } from './workbook'

const folder = fileURLToPath(new URL('../../server/files/samples', import.meta.url))
const save = (name: string, content: Buffer | string) => writeFileSync(join(folder, name), content)

const GLAZES = { 青釉: '0.61 0.76 0.68', 松烟: '0.25 0.27 0.29', 柿釉: '0.72 0.42 0.24', 月白: '0.78 0.84 0.87' }
const pieces = Object.entries(GLAZES).flatMap(([glaze, colour], row) =>
  ['茶碗', '主人杯', '品茗杯'].map((shape, column) => ({
    glaze,
    shape,
    colour,
    code: `SJ-${101 + row * 3 + column}`,
    millilitres: 220 - column * 75,
    price: 268 - column * 80 + row * 10,
    stock: 40 + (((row * 3 + column) * 37) % 90),
  })),
)

save(
  'handbook.pdf',
  pdf(
    pieces.map(({ glaze, shape, colour, code, millilitres, price }, index) => ({
      title: glaze + shape,
      colour,
      lines: [
        `货号 ${code}，容量 ${millilitres} 毫升`,
        '手工拉坯，1280 度还原烧成，每件釉色略有不同。',
        `建议零售价 ${price} 元`,
        '',
        `松间陶作 春茶器产品手册 ${index + 1} / ${pieces.length}`,
      ],
    })),
  ),
)

const head = (...cells: Row['cells']): Row => ({ cells, fill: 'mist' })
save(
  'ledger.xlsx',
  workbook([
    { name: '封面', rows: [] },
    {
      name: '备货',
      merges: ['A1:F1', 'A3:A5', 'A6:A8', 'A9:A11', 'A12:A14'],
      rows: [
        { cells: ['春茶器首批备货'], fill: 'green', points: 30 },
        head('釉色', '器型', '货号', '零售价', '库存', '备注'),
        ...pieces.map(
          ({ glaze, shape, code, price, stock }): Row => ({
            cells: [glaze, shape, code, price, stock, stock < 60 ? '库存偏少，下一窑优先' : ''],
            fill: stock < 60 ? 'amber' : undefined,
          }),
        ),
        ...['试烧样品', '微瑕特卖'].map((name) => ({ cells: ['不上架', name, '', 0, 18], hidden: true })),
        head(
          '合计',
          '',
          '',
          '',
          pieces.reduce((sum, { stock }) => sum + stock, 0),
          '',
        ),
      ],
    },
    {
      name: '预订明细',
      rows: [
        head('订单号', '货号', '品名', '数量', '金额'),
        ...Array.from({ length: 25 }, (_, round) =>
          pieces.map((piece) => ({ ...piece, count: 1 + ((round + piece.stock) % 3) })),
        )
          .flat()
          .map(({ glaze, shape, code, price, count }, index) => ({
            cells: [`YD-${3001 + index}`, code, glaze + shape, count, count * price],
          })),
      ],
    },
  ]),
)

/** Node only decodes this encoding, so the decoder is asked for every pair of bytes. */
function toGb18030(text: string): Buffer {
  const decoder = new TextDecoder('gb18030')
  const pairs = new Map<string, number[]>()
  for (let lead = 0x81; lead < 0xff; lead++) {
    for (let trail = 0x40; trail < 0xff; trail++) pairs.set(decoder.decode(Uint8Array.of(lead, trail)), [lead, trail])
  }
  return Buffer.from([...text].flatMap((character) => pairs.get(character) ?? character.charCodeAt(0)))
}

save(
  'statement.csv',
  toGb18030(
    [
      '日期,流水号,对方户名,摘要,收入,支出',
      '2026-03-02,00310457,半山茶室,茶器货款,8640.00,',
      '2026-03-03,00310502,高岭泥料行,高白泥 400 公斤,,3120.00',
      '2026-03-05,00310611,青禾包装,"礼盒打样,含运费",,860.50',
      '2026-03-06,00310688,网店结算,二月下半月,21475.30,',
    ].join('\r\n'),
  ),
)

const FIRING = [
  [20, '点火，窑门留缝排潮'],
  [300, '关窑门'],
  [600, '升温平稳'],
  [980, '转还原'],
  [1180, '上下温差 12 度'],
  [1280, '保温二十分钟后停火'],
]
// With a byte-order mark, as the kiln's recorder writes it.
save(
  'kiln-log.txt',
  `\uFEFF三号窑烧成记录\n\n${FIRING.map(([degrees, note], index) => `${String(6 + index * 2).padStart(2, '0')}:00  ${String(degrees).padStart(4)} °C  ${note}\n`).join('')}`,
)

const ffmpeg = (...options: string[]) =>
  execFileSync('ffmpeg', ['-y', '-v', 'error', ...options.slice(0, -1), '-bitexact', ...options.slice(-1)], {
    cwd: folder,
  })

// Three bowls are tapped; the last has a crack, and its ring dies at once.
const RING = '0.4*(sin(2*PI*(1320-90*floor(t/2))*t)+0.4*sin(2*PI*3150*t))*exp(-mod(t,2)*if(lt(t,4),3,30))'
ffmpeg('-f', 'lavfi', '-i', `aevalsrc='${RING}':d=6`, '-b:a', '32k', 'ring-test.mp3')

const PICTURES = ['gaiwan.jpg', 'kyusu.jpg', 'pitcher.jpg']
const shots = PICTURES.map(
  (_, index) =>
    `[${index}]scale=1920:-1,crop=1920:1440,zoompan=z='1+on/600':x='iw/2-iw/zoom/2':y='ih/2-ih/zoom/2':d=50:s=640x480,setsar=1[v${index}]`,
)
ffmpeg(
  ...PICTURES.flatMap((name) => ['-i', name]),
  ...['-filter_complex', `${shots.join(';')};[v0][v1][v2]concat=n=3,format=yuv420p`],
  ...['-crf', '30', '-movflags', '+faststart', 'glaze-film.mp4'],
)
