// Steps on an employee's work computer, for journeys and figures.
import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import type { Page } from 'playwright-core'
import type { ComputerPanelTab } from '@/core/stores/computer-panel'
import { computers, employees } from '../server/testing'

const WRITERS_COMPUTER = { computerId: computers.desk, agentId: employees.writer.id, name: employees.writer.name }

/** Through the panel's store, as every screen does, so that any tab of any computer is one step away. */
export async function openComputer(page: Page, initialTab?: ComputerPanelTab, whose: object = WRITERS_COMPUTER) {
  await page.locator('.kv-titlebar, .kv-phone').first().waitFor({ state: 'attached' })
  await page.evaluate(`(async () => {
    const scripts = performance.getEntriesByType('resource').filter(({ name }) => /assets\\/.*\\.js$/.test(name))
    for (const { name } of scripts) {
      const store = Object.values(await import(name)).find((each) => each?.getState?.().toggleDock)
      if (store) return store.getState().open(${JSON.stringify({ ...whose, initialTab })})
    }
  })()`)
  return page.getByRole('dialog', { name: /Employee's computer|员工的电脑/ })
}

export async function sha256Of(path: string): Promise<string> {
  const hash = createHash('sha256')
  for await (const slice of createReadStream(path)) hash.update(slice)
  return hash.digest('hex')
}

/** Where the file that `press` fetches has been saved. */
export async function downloadBy(page: Page, press: () => Promise<unknown>): Promise<string> {
  const [download] = await Promise.all([page.waitForEvent('download', { timeout: 120_000 }), press()])
  return download.path()
}
