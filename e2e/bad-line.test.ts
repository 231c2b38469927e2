// All the rules at the top of src/core/chat/delivery.ts at once. At full size: MESSAGES=2000 npm test -- bad-line
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserContext, Page } from 'playwright-core'
import { expect } from 'vitest'
import type { ApiMessage } from '@/core/api/chat/messages'
import { conversations, people, startTestServer } from '../server/testing'
import { caller } from '../server/testing/caller'
import { startBadLine } from './bad-line'
import { DESKTOP } from './browser'
import { composerOn, messagesOn, openChat, readThrough } from './chat'
import { journey } from './journey'

const MESSAGES = Number(process.env.MESSAGES || 90)
const CHAT = conversations.empty
const PATIENCE = { timeout: 60_000 + MESSAGES * 100, interval: 200 }

async function reloadChat(page: Page, url: string) {
  await page.goto(url)
  await openChat(page, CHAT)
}

async function writeInTurns(device: BrowserContext, url: string, texts: string[], afterEach: () => unknown) {
  let page = await device.newPage()
  await reloadChat(page, url)
  for (const [index, text] of texts.entries()) {
    await composerOn(page).fill(text)
    await page.keyboard.press('Enter')
    await afterEach()
    if (index % 30 === 14 && Math.random() < 0.5) {
      await page.close()
      page = await device.newPage()
    }
    if (index % 30 === 14) await reloadChat(page, url)
  }
  return page
}

journey(
  `${MESSAGES} messages from three tabs, through drops, cuts, reloads and kills: none lost, doubled, hidden or out of order`,
  { timeout: 3 * PATIENCE.timeout },
  async ({ browser, server: pages, onTestFinished }) => {
    const dataDir = mkdtempSync(join(tmpdir(), 'kovra-'))
    const seeded = await startTestServer({ dataDir })
    const [ann, bob] = [await seeded.signIn(people.owner.email), await seeded.signIn(people.admin.email)]
    await seeded.stop()
    const line = await startBadLine(dataDir, pages.url)
    const crashes: Error[] = []
    let restarting = Promise.resolve()
    onTestFinished(async () => {
      await restarting.finally(line.stop)
      rmSync(dataDir, { recursive: true })
    })

    async function deviceOf({ token, companyId }: typeof ann) {
      const stored = { 'mirvox.locale': 'en', 'mirvox.auth.token': token, 'mirvox.auth.company': companyId }
      const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value }))
      const storageState = { cookies: [], origins: [{ origin: line.url, localStorage }] }
      const device = await browser.newContext({ ...DESKTOP, storageState })
      device.setDefaultTimeout(PATIENCE.timeout)
      onTestFinished(() => device.close())
      return device.on('weberror', (crash) => crashes.push(crash.error()))
    }

    let written = 0
    function mishap() {
      written++
      if (written % 25 === 10) line.cutSocket()
      if (written % 70 === 20) line.muteSocket()
      if (written % 200 === 60) restarting = restarting.then(line.killAndRestart)
    }

    const annsDevice = await deviceOf(ann)
    const writers = [annsDevice, annsDevice, await deviceOf(bob)].map((device, tab) => ({
      device,
      texts: Array.from({ length: MESSAGES }, (_, index) => `Tab ${tab}, number ${index}`).filter(
        (_, n) => n % 3 === tab,
      ),
    }))
    const tabs = await Promise.all(writers.map(({ device, texts }) => writeInTurns(device, line.url, texts, mishap)))
    await restarting
    line.recover()
    // Each says goodbye, which is also how a tab learns that its socket is mute.
    for (const [tab, page] of tabs.entries()) {
      writers[tab]?.texts.push(`Tab ${tab}, goodbye`)
      await composerOn(page).fill(`Tab ${tab}, goodbye`)
      await page.keyboard.press('Enter')
    }

    const { get } = caller(line.url, { authorization: `Bearer ${ann.token}`, 'x-company-id': ann.companyId })
    async function storedBefore(before = Number.MAX_SAFE_INTEGER): Promise<string[]> {
      const page = await get<ApiMessage[]>(`/conversations/${CHAT}/messages?limit=500&before=${before}`)
      return page[0] ? [...(await storedBefore(page[0].sequence)), ...page.map(({ body }) => body)] : []
    }
    await expect
      .poll(async () => (await storedBefore()).filter((body) => body.endsWith('goodbye')), PATIENCE)
      .toHaveLength(3)
    const stored = await storedBefore()
    expect(stored.toSorted((a, b) => a.slice(0, 5).localeCompare(b.slice(0, 5)))).toEqual(
      writers.flatMap(({ texts }) => texts),
    )
    for (const page of tabs) {
      // A tab behind another gets a frame a second.
      await page.bringToFront()
      await expect.poll(() => readThrough(messagesOn(page)), PATIENCE).toEqual(stored)
      expect(await page.evaluate(() => Object.keys(localStorage).join())).not.toContain('outbox')
    }
    expect(crashes).toEqual([])
    expect(Object.values(line.seen)).not.toContain(0)
  },
)
