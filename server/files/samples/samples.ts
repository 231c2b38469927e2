import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { printMasterArchive } from './archive'

export interface Sample {
  name: string
  mime: string
  bytes(): Buffer
}

const kept = (file: string, name: string, mime: string): Sample => ({
  name,
  mime,
  bytes: () => readFileSync(join(dirname(fileURLToPath(import.meta.url)), file)),
})
const hill = (number: number) => kept(`hill-${number}.webp`, 'hill.webp', 'image/webp')

/** The files of the example companies. They are served from here, so a first start has nothing to copy. */
export const samples = {
  gaiwan: kept('gaiwan.jpg', '青釉盖碗.jpg', 'image/jpeg'),
  kyusu: kept('kyusu.jpg', '松烟急须.jpg', 'image/jpeg'),
  pitcher: kept('pitcher.jpg', '竹节公道杯.jpg', 'image/jpeg'),
  glazes: kept('glazes.jpg', '釉色样片.jpg', 'image/jpeg'),
  boxQuote: kept('box-quote.pdf', '包装盒报价单.pdf', 'application/pdf'),
  sizes: kept('sizes.xlsx', '春茶器尺寸表.xlsx', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'),
  differences: kept('differences.csv', '对账差异.csv', 'text/csv'),
  printMaster: { name: '礼盒印刷底图.zip', mime: 'application/zip', bytes: printMasterArchive },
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
