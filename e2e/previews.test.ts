import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { conversations, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { openChat } from './chat'
import { journey } from './journey'
import { desktopApp } from './stand-ins'

/** Every message of the chat is drawn at once. */
const TALL = { viewport: { width: 1440, height: 1500 } }

async function preview(page: Page, name: string) {
  await page.keyboard.press('Escape')
  await page.getByRole('link', { name }).click()
  return page.getByRole('dialog', { name })
}

journey('a workbook, a table, texts, a PDF, a recording and a film open from their messages', async ({ open }) => {
  const page = await open({ as: people.owner, context: TALL })
  await openChat(page, conversations.files)

  const ledger = await preview(page, '备货台账')
  await ledger.getByText('春茶器首批备货').waitFor()
  await ledger.getByText('2 rows are hidden').waitFor()
  expect(await ledger.getByText('试烧样品').count()).toBe(0)
  expect(await accessibilityFaults(page, { within: '[role="dialog"]' })).toEqual([])
  await ledger.getByRole('tab', { name: '封面' }).click()
  await ledger.getByText('This sheet is empty.').waitFor()
  await ledger.getByRole('tab', { name: '预订明细' }).click()
  await ledger.getByRole('region', { name: '预订明细' }).press('End')
  await ledger.getByText('YD-3300').waitFor()
  expect(await ledger.getByText('YD-3001').count()).toBe(0)
  await page.keyboard.press('Escape')
  await page.getByRole('link', { name: '备货台账' }).and(page.locator(':focus')).waitFor()
  await expect.poll(() => page.workers().filter((worker) => worker.url().includes('sheet'))).toEqual([])

  await (await preview(page, '银行流水')).getByText('礼盒打样,含运费').waitFor()
  await (await preview(page, 'KILNLOG')).getByText(/^三号窑烧成记录/).waitFor()
  await (await preview(page, '上架检查清单')).getByRole('cell', { name: '陈嘉禾' }).waitFor()
  await (await preview(page, '产品手册')).locator('iframe[src^="blob:"], canvas').first().waitFor()

  for (const name of ['盖碗敲击听音', '春茶器短片']) {
    const player = (await preview(page, name)).locator('audio, video')
    await expect.poll(() => player.evaluate((media: HTMLMediaElement) => Math.round(media.duration))).toBe(6)
    // Without byte ranges a player can't seek, and falls back to the start.
    const reached = await player.evaluate(async (media: HTMLMediaElement) => {
      media.currentTime = 4
      await new Promise((resolve) => media.addEventListener('seeked', resolve))
      return media.currentTime
    })
    expect(reached).toBe(4)
  }
})

journey('a damaged, hostile or huge file gives a message and its download', async ({ open }) => {
  const page = await open({ as: people.owner, context: TALL })
  await openChat(page, conversations.files)
  let body = '<script>parent.document.title = "ran"</script>'
  await page.route('**/files/**', (route) => route.fulfill({ contentType: 'text/html', body }))

  for (const name of ['备货台账', '产品手册', '春茶器短片']) {
    await (await preview(page, name)).getByText("can't be previewed here").waitFor()
  }
  await (await preview(page, '上架检查清单')).getByText(body).waitFor()
  body = 'x'.repeat(2 ** 21 + 1)
  const huge = await preview(page, '三号窑烧成记录')
  await huge.getByText('too large to preview').waitFor()
  expect(await page.title()).not.toBe('ran')

  await page.unrouteAll()
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    huge.getByRole('link', { name: 'Download' }).click(),
  ])
  expect(download.suggestedFilename()).toBe('三号窑烧成记录.txt')
})

journey('a phone draws a PDF itself, page by page, with Chinese that the file has no font for', async ({ open }) => {
  const context = { userAgent: 'Mozilla/5.0 (Linux; Android 14) Mobile', viewport: { width: 390, height: 1400 } }
  const page = await open({ as: people.owner, phone: true, locale: 'zh-CN', context })
  await page.getByText('资料存档').tap()
  await page.getByRole('link', { name: '产品手册' }).tap()
  const sheet = (number: number) => page.locator(`canvas[data-page="${number}"]`)
  // The title is all Chinese, and alone in its band of the page.
  const hasTitle = (number: number) =>
    sheet(number).evaluate((canvas: HTMLCanvasElement) => {
      const band = canvas.getContext('2d')?.getImageData(0, canvas.height * 0.58, canvas.width, canvas.height * 0.04)
      return band?.data.some((red, at) => at % 4 === 0 && red > 0 && red < 80)
    })

  await expect.poll(() => hasTitle(1)).toBe(true)
  expect(await sheet(12).count()).toBe(0)
  await expect
    .poll(async () => {
      await page.getByRole('region', { name: 'PDF 预览' }).evaluate((list) => list.scrollTo(0, list.scrollHeight))
      return (await sheet(12).count()) && hasTitle(12)
    })
    .toBe(true)
  expect(await hasTitle(1)).toBe(true)
})

journey('the desktop app reads the file through its bridge, and says when no program opens it', async ({ open }) => {
  const page = await open({ as: people.owner, context: TALL, prepare: desktopApp })
  await page.evaluate(() => {
    const bytes = new TextEncoder().encode('..from the bridge..').subarray(2, -2)
    Object.assign(window.mirvox ?? {}, {
      files: { read: async () => ({ ok: true, bytes }), open: async () => ({ ok: false, reason: 'no_app' }) },
    })
  })
  await openChat(page, conversations.files)
  const text = await preview(page, '三号窑烧成记录')
  await text.getByText('from the bridge', { exact: true }).waitFor()
  await text.getByRole('button', { name: 'Open in desktop app' }).click()
  await text.getByText('No program on this computer opens this file.').waitFor()
})
