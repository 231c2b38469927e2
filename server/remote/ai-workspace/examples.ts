import type { App } from '../../app'
import { companies, computers, employees } from '../../seed/handles'
import type { Examples } from '../../seed/layers'
import { setRuntime } from '../records'
import type { ThreadEntry } from './records'

const asked = (text: string): ThreadEntry => ({ from: 'person', text })
const done = (text: string, file?: string): ThreadEntry => ({ from: 'tool', text, file })

function addThread(
  { db }: App,
  companyId: string,
  employeeId: string,
  id: string,
  title: string,
  entries: ThreadEntry[],
) {
  db.aiThreads.put({ id, companyId, employeeId, title, entries, isTakenOver: false })
}

export const examples: Examples = {
  base(app) {
    const add = addThread.bind(null, app, companies.songjian, employees.writer.id)
    add('th-pictures', '压缩新品主图', [
      asked('新品主图太大，手机上要等两三秒。压到 100 KB 以内，釉色别偏。'),
      done('48 张都压好了，一共省下 86 MB。这是青釉盖碗压过之后的样子：', 'goods/主图/青釉盖碗.jpg'),
      asked('可以。尺寸表也一起导出来。'),
      done('已导出，12 件的口径、容量和克重都在里面。', 'exports/春茶器尺寸表.xlsx'),
    ])
    add('th-shipping', '核对包邮说明', [
      asked('详情页统一写“满 199 元包邮”，偏远地区放小字。先找出还没改的。'),
      done('12 个商品页里有 3 个还写着“全国包邮”，已经改好。', 'goods/11-竹节公道杯.md'),
    ])
    add('th-orders', '导出四月订单', [asked('把四月的订单导成一张表。'), done('共 6800 行。', 'exports/四月订单.csv')])
    setRuntime(app, computers.kiln, { aiWorkspace: false })
  },
  harbor(app) {
    addThread(app, companies.harbor, employees.english.id, 'th-roasts', 'Export the roast log', [
      asked('Put this week’s roasts into one table.'),
      done('Done: one row for each batch.', 'exports/roast-log.csv'),
    ])
  },
}
