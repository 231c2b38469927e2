import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import type { SeatUsage } from '@/core/api/billing/credits'
import type { OversightHistory, OversightTurn } from '@/core/api/company/oversight'
import { addDays, beijingDate } from '@/core/rules/billing/beijing-days'
import { redeemPairing } from '../server/computers/pairing'
import { companies, conversations, employees, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { button, CONSOLE, journeyOf, openTab, tab, type Within } from './company-console'

const journey = journeyOf(people.owner)

const region = (within: Within, name: string) => within.getByRole('region', { name, exact: true })
const row = (within: Within, text: string) => within.getByRole('row').filter({ hasText: text })
const NOT_NOW = { status: 503, body: { error: 'Not now' }, times: 1 }

async function choose(field: Locator, option: string) {
  await field.click()
  await field.page().getByRole('option', { name: option }).click()
}

journey(
  'an owner builds a department tree, and offboards and brings back an employee',
  async ({ page, shared: { server } }) => {
    const { name } = employees.writer
    await openTab(page, 'Organisation')
    const tree = region(page, 'Departments')
    const branch = (text: string) => tree.getByRole('listitem').filter({ has: page.locator('b', { hasText: text }) })
    await button(tree, 'New department').click()
    await page.keyboard.type('网店\n')
    await page.getByRole('alert').getByText('already exists at this level').waitFor()
    expect(await accessibilityFaults(page, CONSOLE)).toEqual([])
    await tree.getByLabel('Name').fill('Export')
    await page.keyboard.press('Enter')
    await expect.poll(() => page.locator(':focus').allTextContents()).toEqual(['New department'])
    await button(branch('Export'), 'Add sub-department').click()
    await page.keyboard.type('Europe\n')
    await branch('Europe').waitFor()
    await choose(page.getByRole('combobox', { name: `Department: ${name}` }), 'Europe')
    await branch('Europe').getByText('No head').waitFor()
    await expect.poll(() => page.locator(':focus').ariaSnapshot()).toContain(`Department: ${name}`)

    await button(branch('Export'), 'Edit').click()
    await tree.getByLabel('Parent department').click()
    await page.getByRole('option', { name: '财务' }).waitFor()
    expect(await page.getByRole('option', { name: /Export|Europe/ }).count()).toBe(0)
    await choose(tree.getByLabel('Head'), people.admin.name)
    await button(tree, 'Save').click()
    await branch('Europe').getByText('No head').waitFor({ state: 'detached' })

    await tab(page, 'Digital staff').click()
    const { agents } = await (await server.signIn(people.owner.email)).get<SeatUsage>('/kovra/admin/seats')
    const seats = (used: number) => region(page, 'Seats and contract').getByText(`${used} / ${agents.limit}`)
    const [detail, dialog] = [region(page, 'Details'), page.getByRole('dialog')]
    await row(page, 'Europe').click()
    expect(await accessibilityFaults(page, CONSOLE)).toEqual([])
    server.intercept('DELETE /agents/:id', NOT_NOW)
    await button(detail, 'Offboard').click()
    await button(dialog, 'Offboard').click()
    await dialog.getByText('Not now').waitFor()
    await button(dialog, 'Offboard').click()
    await seats(agents.used - 1).waitFor()
    await button(page, 'Offboarded').click()
    await row(page, name).click()
    await button(detail, 'Bring back').click()
    await seats(agents.used).waitFor()
    await button(page, 'On staff').click()
    await row(page, name).getByText('Running').waitFor()
  },
)

journey(
  'an owner pairs, renames and removes a computer, and sets what operators may see',
  async ({ page, shared: { server } }) => {
    await page.emulateMedia({ colorScheme: 'dark' })
    await openTab(page, 'Runtime')
    await page.getByText('Advanced: servers').click()
    await button(page, 'Generate a pairing code').click()
    const [, code = ''] = /--pair (\S+) --server http/.exec(await page.getByText('--install-service').innerText()) ?? []
    const report = { name: 'rack-7', os: 'linux' as const, engines: [], daemonVersion: '1.0.9', supervised: true }
    server.write(() => redeemPairing(server.app, code, report))
    await button(row(page, 'rack-7'), 'Rename').click()
    await page.getByLabel('Computer name').fill('Cellar')
    await page.keyboard.press('Enter')
    const computer = row(page, 'Cellar')
    await button(computer, 'Remove').click()
    expect(await accessibilityFaults(page, CONSOLE)).toEqual([])
    await button(page.getByRole('alert'), 'Remove').click()
    await page.getByText('Cellar').first().waitFor({ state: 'detached' })

    await tab(page, 'Access policy').click()
    const access = page.getByLabel('Let Kovra operators see')
    server.intercept('PUT /kovra/admin/platform-access', NOT_NOW)
    await access.click()
    await page.getByText('Could not save.').waitFor()
    expect(await access.isChecked()).toBe(true)
    await access.click()
    await page.getByText('Off since').waitFor()
    expect(await accessibilityFaults(page, CONSOLE)).toEqual([])
    await button(page, 'Manage members').click()
    await page.getByRole('dialog').getByRole('button', { name: 'Invite' }).click()
    await page.getByRole('dialog', { name: 'Invite' }).press('Escape')
    await page.emulateMedia({ colorScheme: 'light' })
  },
)

journey('what stands below a card that still loads waits out of sight', async ({ page, shared: { server } }) => {
  for (const [name, request, below] of [
    ['Usage & credits', 'GET /kovra/wallet', 'Budgets'],
    ['Runtime', 'GET /kovra/admin/employees', 'Company computers'],
    ['Connections', 'GET /kovra/connections', 'Accounts and devices'],
  ] as const) {
    const late = server.intercept(request, { hold: true })
    await openTab(page, name)
    await late.reached
    const heading = page.locator(CONSOLE.within).getByText(below, { exact: true })
    const top = async () => (await heading.boundingBox())?.y
    await expect.poll(top, { message: name }).toBeGreaterThan(900)
    late.release()
    await page.locator('.kv-skeleton').first().waitFor({ state: 'detached' })
  }
})

journey(
  'a credential survives a reload while it is typed, fails its test, and a colleague replaces it',
  async ({ page, shared: { server } }) => {
    await openTab(page, 'Connections')
    const [kiln, post] = [region(page, '窑温记录'), region(page, '快递月结')]
    await button(post, 'Ask someone to replace it').click()
    await choose(post.getByRole('combobox'), people.member.name)
    await button(post, 'Ask to replace').click()
    await post.getByText(`Asked ${people.member.name} to replace it`).waitFor()

    await button(kiln, 'Replace credential').click()
    await page.keyboard.type('wrong-ha')
    const member = await server.signIn(people.member.email)
    const request = server.app.db.credentialRequests.all().findLast(({ assigneeId }) => assigneeId === people.member.id)
    await member.post(`/kovra/handoff/${request?.id}/submit`, { credential: { kind: 'api_key', value: 'token' } })
    await page.evaluate(() => dispatchEvent(new Event('focus')))
    await post.getByText('API token, saved').waitFor()
    await page.keyboard.type('lf')
    expect(await kiln.getByLabel('Value').inputValue()).toBe('wrong-half')
    expect(await accessibilityFaults(page, CONSOLE)).toEqual([])

    await button(kiln, 'Save').click()
    await button(kiln, 'Test connection').click()
    await kiln.getByRole('alert').getByText('The test did not pass').waitFor()
    await kiln.getByText('Needs attention').waitFor()
    await button(kiln, 'Revoke').click()
    await button(page.getByRole('dialog'), 'Revoke').click()
    await button(kiln, 'Enter credential').click()
    await page.keyboard.type('key')
    await button(kiln, 'Save').click()
    await button(kiln, 'Test connection').click()
    const works = kiln.getByText('The connection works.')
    await works.waitFor()
    const id = server.app.db.connections.all().find(({ name }) => name === '窑温记录')?.id
    await (await server.signIn(people.admin.email)).delete(`/kovra/connections/${id}/credential`)
    await page.evaluate(() => dispatchEvent(new Event('focus')))
    await kiln.getByText('Not entered').waitFor()
    await works.waitFor({ state: 'detached' })
  },
)

journey('from Los Angeles, a cost is followed over Beijing’s days down to its work item', async ({ open }) => {
  // 23:30 UTC, when the device's day is still the one before Beijing's.
  const today = beijingDate()
  const prepare = (page: Page) => page.clock.setFixedTime(`${today}T07:30+08:00`)
  const page = await open({ as: people.admin, prepare, context: { timezoneId: 'America/Los_Angeles' } })
  await openTab(page, 'Usage & credits')
  await button(page, 'Last 7 days').click()
  await page.getByText(`${addDays(today, -6)} ~ ${today}`).waitFor()
  const card = region(page, 'Cost attribution')
  await row(card, '窑房').waitFor()
  expect(await accessibilityFaults(page, CONSOLE)).toEqual([])

  await row(card, '网店').press('Enter')
  await row(card, '春季新品').click()
  await row(card, employees.writer.name).click()
  await card.getByText('by work item').waitFor()
  const item = row(card, 'Open work item').first()
  const title = await item.locator('td span span').first().innerText()
  await button(item, 'Open work item').click()
  await page.getByRole('heading', { name: title }).waitFor()
})

journey(
  'an owner reads a conversation to its ends, and finds that reading in the audit log',
  async ({ page, shared: { server } }) => {
    const one = `GET /kovra/admin/agent-conversations/${conversations.launch}`
    server.intercept(`${one}/messages`, { edit: (answer: OversightHistory) => ({ ...answer, liveCallsCount: 1 }) })
    await openTab(page, 'Conversations')
    await page.getByRole('searchbox', { name: 'Search person' }).fill('春茶器')
    await page.keyboard.press('Enter')
    await region(page, 'Digital employee conversations')
      .getByRole('button', { name: /^春茶器上新/ })
      .click()
    const pane = region(page, '春茶器上新')
    const messages = pane.getByRole('article')
    await messages.last().waitFor()
    const shown = await messages.count()
    await button(pane, 'Load earlier messages').click()
    await expect.poll(() => messages.count()).toBeGreaterThan(shown)
    expect(await accessibilityFaults(page, CONSOLE)).toEqual([])

    const turn = (seq: number): OversightTurn => ({ seq, at: '', speaker: 'agent', text: `Turn ${seq}.` })
    server.intercept(`${one}/live-calls`, {
      status: 200,
      body: { calls: [{ id: 'long', startedAt: '', state: 'ended' }] },
    })
    server.intercept(`${one}/live-calls`, NOT_NOW)
    server.intercept(/transcript/, {
      status: 200,
      body: { turns: Array.from({ length: 200 }, (_, at) => turn(at + 1)) },
    })
    server.intercept(/transcript.*afterSeq=200/, { status: 200, body: { turns: [turn(201)] } })
    await button(pane, 'Calls (1)').click()
    await button(pane, 'Retry').click()
    expect(await messages.count()).toBe(0)
    await button(pane, 'View transcript').click()
    await pane.getByText('Turn 201.').waitFor()

    await tab(page, 'Audit log').click()
    const entry = row(page, 'Viewed digital employee conversation')
    await entry.getByText('春茶器上新').waitFor()
    expect(await entry.innerText()).toContain(people.owner.email)
  },
)

journey('the phone shows four tabs, a read-only organisation and one column of conversations', async ({ open }) => {
  const page = await open({ as: people.owner, company: companies.songjian, phone: true })
  await page.getByRole('navigation').getByRole('button').last().click()
  await page
    .getByRole('button', { name: /^Admin/ })
    .last()
    .click()
  await expect
    .poll(() => page.getByRole('tab').allTextContents())
    .toEqual(['Digital staff', 'Organisation', 'Usage & credits', 'Conversations'])
  const subtitle = await page.locator(CONSOLE.within).getByText('Manage digital staff,').boundingBox()
  const tabs = await page.getByRole('tablist').first().boundingBox()
  expect(tabs?.y).toBeGreaterThanOrEqual((subtitle?.y ?? 0) + (subtitle?.height ?? 0))
  await tab(page, 'Organisation').click()
  await region(page, 'Departments').getByText('No head').waitFor()
  expect(await page.getByRole('combobox').or(button(page, 'Edit')).count()).toBe(0)

  await tab(page, 'Conversations').click()
  const list = region(page, 'Digital employee conversations')
  await list.getByRole('button', { name: `${people.owner.name} ↔ ${employees.writer.name}` }).click()
  await list.waitFor({ state: 'hidden' })
  await button(page, 'Back to list').click()
  await list.waitFor()
})
