import type { Attachment } from '@/core/api/chat/uploads'
import { type Row, workbook } from '../../scripts/samples/workbook'
import { people } from '../../server/testing'
import { type Figure, framesPerSecond, openShortChat, SHORT_CHAT } from '../stage'
import { percentile, timeFromInput } from '../stopwatch'

const ROWS = 200_000
const OPENINGS = 3

/** Every tenth row is filled, every 50th hidden, and every 20th begins a merged area. */
function largeWorkbook(): Buffer {
  const rows = Array.from(
    { length: ROWS },
    (_, index): Row => ({
      cells: [`SJ-${index}`, '青釉盖碗', '杭州', 1 + (index % 4), 168 + (index % 97), `备注 ${index % 13}`],
      fill: index % 10 === 0 ? 'mist' : undefined,
      hidden: index % 50 === 49,
    }),
  )
  const merges = Array.from({ length: ROWS / 20 }, (_, index) => `B${index * 20 + 2}:C${index * 20 + 4}`)
  return workbook([{ name: 'Orders', rows, merges }])
}

export const sheet: Figure = {
  lines: [
    { what: 'a workbook of 200,000 rows: first rows, median', unit: 'ms', bar: { atMost: (bare) => bare * 1.3 } },
    { what: 'fast scroll through it', unit: 'frames/s', bar: { atLeast: (bare) => bare * 0.9 } },
  ],
  async measure(product) {
    const { server } = product
    const upload = {
      name: 'orders.xlsx',
      mime: 'application/octet-stream',
      dataBase64: largeWorkbook().toString('base64'),
    }
    const { key = '' } = await (await server.signIn(people.admin.email)).post<Attachment>('/uploads', upload)
    server.say(SHORT_CHAT, people.admin.id, 'Orders', { fileKeys: [key] })

    const times: number[] = []
    for (;;) {
      const page = await openShortChat(product)
      const link = page.locator('[role="log"]').getByText(upload.name)
      times.push(await timeFromInput(page, 'click', { selector: '.kv-cells-row', text: 'SJ-0' }, () => link.click()))
      if (times.length === OPENINGS) {
        await page.waitForFunction(() => (document.querySelector('.kv-cells')?.scrollHeight ?? 0) > 1e6)
        return [percentile(times, 0.5), await framesPerSecond(page.locator('.kv-cells'), 'down')]
      }
      await page.close()
    }
  },
}
