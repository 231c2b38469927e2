import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { printMasterArchive } from './archive'

export interface Sample {
  name: string
  mime: string
  /** Of a file too large to make only to measure it. */
  size?: number
  bytes(): Buffer
}

const kept = (file: string, name: string, mime: string): Sample => ({
  name,
  mime,
  bytes: () => readFileSync(join(dirname(fileURLToPath(import.meta.url)), file)),
})
const hill = (number: number) => kept(`hill-${number}.webp`, 'hill.webp', 'image/webp')

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** Too large for a table's preview. */
const PROBE_EXPORT_BYTES = 31 * 2 ** 20
const probeExport = () => Buffer.alloc(PROBE_EXPORT_BYTES, 'kiln-2,1280,OK\r\n')

/** The files of the example companies. They are served from here, so a first start has nothing to copy. */
export const samples = {
  gaiwan: kept('gaiwan.jpg', '青釉盖碗.jpg', 'image/jpeg'),
  kyusu: kept('kyusu.jpg', '松烟急须.jpg', 'image/jpeg'),
  pitcher: kept('pitcher.jpg', '竹节公道杯.jpg', 'image/jpeg'),
  glazes: kept('glazes.jpg', '釉色样片.jpg', 'image/jpeg'),
  boxQuote: kept('box-quote.pdf', '包装盒报价单.pdf', 'application/pdf'),
  sizes: kept('sizes.xlsx', '春茶器尺寸表.xlsx', XLSX),
  differences: kept('differences.csv', '对账差异.csv', 'text/csv'),
  printMaster: { name: '礼盒印刷底图.zip', mime: 'application/zip', bytes: printMasterArchive },
  ledger: kept('ledger.xlsx', '春茶器备货台账.xlsx', XLSX),
  statement: kept('statement.csv', '银行流水.csv', 'text/csv'),
  handbook: kept('handbook.pdf', '春茶器产品手册.pdf', 'application/pdf'),
  checklist: kept('checklist.md', '上架检查清单.md', 'text/markdown'),
  kilnLog: kept('kiln-log.txt', '三号窑烧成记录.txt', 'text/plain'),
  readme: kept('kiln-log.txt', 'KILNLOG', 'text/plain'),
  ringTest: kept('ring-test.mp3', '盖碗敲击听音.mp3', 'audio/mpeg'),
  glazeFilm: kept('glaze-film.mp4', '春茶器短片.mp4', 'video/mp4'),
  probeExport: { name: '温控探头全年导出.csv', mime: 'text/csv', size: PROBE_EXPORT_BYTES, bytes: probeExport },
  coffeeOffer: kept('coffee-offer.pdf', 'green-coffee-offer.pdf', 'application/pdf'),
  roastLog: kept('roast-log.csv', 'roast-log.csv', 'text/csv'),
  cups: kept('pitcher.jpg', 'tasting-set.jpg', 'image/jpeg'),
  blueHill: hill(1),
  greenHill: hill(2),
  roseHill: hill(3),
  clayHill: hill(4),
  irisHill: hill(5),
  slateHill: hill(6),
  tealHill: hill(7),
  mossHill: hill(8),
  brickHill: hill(9),
} satisfies Record<string, Sample>

export type SampleName = keyof typeof samples
