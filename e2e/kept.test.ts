// Nothing that a person typed, sent or was reading is thrown away: each journey tries one mechanism in several rooms.
import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { companies, conversations, employees, people } from '../server/testing'
import { openChat, write } from './chat'
import { journey } from './journey'
import { setInFront } from './stand-ins'

const button = (page: Page | Locator, name: string) => page.getByRole('button', { name, exact: true })
const dialog = (page: Page) => page.getByRole('dialog')
const open = (page: Page, name: string) => page.getByRole('navigation').getByRole('button', { name }).click()
const pressBeside = (page: Page) => page.mouse.click(3, 3)
const pressBack = (page: Page) =>
  page.evaluate(() => dispatchEvent(new Event('mirvox:hardware-back', { cancelable: true })))
const asksBeforeClosing = (page: Page) =>
  page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })))
const isFocused = (control: Locator) => control.evaluate((element) => element === document.activeElement)
const resize = (page: Page, width: number) => page.setViewportSize({ width, height: 900 })

journey('typed text outlasts a stray press, and a key first shows the way out', async ({ open: visit, server }) => {
  const page = await visit({ as: people.owner })
  await open(page, 'Work')
  for (const typed of ['', 'Half a brief']) {
    await button(page, 'Create work').click()
    await dialog(page).getByRole('textbox').first().fill(typed)
    expect(await asksBeforeClosing(page)).toBe(typed !== '')
    await page.keyboard.press('Escape')
    if (!typed) await dialog(page).waitFor({ state: 'detached' })
  }
  expect(await isFocused(button(dialog(page), 'Close'))).toBe(true)
  await pressBeside(page)
  // A toast lies above the dialog.
  await setInFront(page, false)
  server.say(conversations.care, people.admin.id, 'While you write')
  await page.getByText('While you write').click()
  await button(dialog(page).last(), 'Cancel').click()
  expect(await dialog(page).getByRole('textbox').first().inputValue()).toBe('Half a brief')
  await button(page, 'Cancel').click()
  await dialog(page).waitFor({ state: 'detached' })
  expect(await asksBeforeClosing(page)).toBe(false)

  const console = await visit({ as: people.operator, locale: 'zh-CN', path: '/admin/companies' })
  await button(console, '开通企业').click()
  await console.getByLabel('企业名称').fill('半亩茶园')
  await pressBeside(console)
  expect(await console.getByLabel('企业名称').inputValue()).toBe('半亩茶园')
  for (const _ of ['shown', 'taken']) await console.keyboard.press('Escape')
  await dialog(console).waitFor({ state: 'detached' })

  // A drawer with an address of its own: Back is held once, its own button never.
  await console.goto(`${new URL(console.url()).origin}/admin/companies/${companies.songjian}/employees`)
  await console.getByRole('link', { name: employees.bookkeeper.name }).first().click()
  await dialog(console).getByText('专属邮箱').click()
  await console.getByRole('textbox', { name: '邮箱地址' }).fill('ledger')
  await console.evaluate(() => history.back())
  await expect.poll(() => isFocused(button(dialog(console), '关闭'))).toBe(true)
  await button(dialog(console), '关闭').click()
  await dialog(console).waitFor({ state: 'detached' })

  // On a phone a whole page is a layer.
  const phone = await visit({ as: people.owner, phone: true })
  await button(phone, 'Digital staff').click()
  await phone.locator('.kv-mate').filter({ hasText: employees.writer.name }).click()
  await button(phone.locator('.kv-memory'), 'Edit').first().click()
  await phone.getByRole('textbox', { name: 'Edit' }).fill('青釉一律放下层。')
  await pressBack(phone)
  expect(await phone.getByRole('textbox', { name: 'Edit' }).inputValue()).toBe('青釉一律放下层。')
  await pressBack(phone)
  await phone.locator('.kv-mate').first().waitFor()
})

journey(
  'a window made narrow and wide again stays on its page, once a form in it is saved',
  async ({ open: visit }) => {
    const page = await visit({ as: people.owner })
    const tabBar = page.locator('.kv-tabbar')
    const heading = (name: string) => page.getByRole('heading', { name, exact: true }).first().waitFor()
    for (const [entry, inPhone] of [
      ['Home', 'Needs you'],
      ['Projects', 'Projects'],
      ['Calendar', 'Calendar'],
      ['Admin', 'Digital staff'],
    ] as const) {
      await open(page, entry)
      await heading(inPhone)
      await resize(page, 390)
      await tabBar.waitFor({ state: 'attached' })
      await heading(inPhone)
      await resize(page, 1440)
      await tabBar.waitFor({ state: 'detached' })
      await heading(inPhone)
    }

    await open(page, 'Work')
    await button(page, 'Create work').click()
    await dialog(page).getByRole('textbox').first().fill('Half a brief')
    await resize(page, 390)
    // The frame in which the shell would change.
    await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))))
    expect([await tabBar.count(), await dialog(page).getByRole('textbox').first().inputValue()]).toEqual([
      0,
      'Half a brief',
    ])
    await button(page, 'Cancel').click()
    await tabBar.waitFor()
    await heading('Work')
  },
)

journey(
  'a new release reloads the page only when nothing would be lost, and says so until then',
  async ({ open: visit, server }) => {
    const page = await visit({
      as: people.owner,
      prepare: (page) => page.route('**/poll-bubble-*.js', (route) => route.fulfill({ status: 404 })),
    })
    await page.route(`${server.url}/`, (route) =>
      route.request().isNavigationRequest()
        ? route.continue()
        : route.fulfill({ body: '<script type="module" src="/assets/index-next.js"></script>' }),
    )
    await openChat(page, conversations.care)
    await button(page, 'New group').click()
    await dialog(page).getByRole('textbox').first().fill('Half a title')
    const samePage = await page.evaluateHandle(() => 'still here')
    const poller = await server.signIn(people.member.email)
    await poller.post('/polls', {
      conversationId: conversations.care,
      question: 'Tea?',
      mode: 'single',
      options: ['Yes', 'No'],
    })
    await page.getByRole('status').getByText('there is a newer version').waitFor()
    expect(await samePage.evaluate((text) => text)).toBe('still here')
    await Promise.all([page.waitForEvent('load'), button(page, 'Cancel').click()])
  },
)

journey(
  'signing out asks before a message or a file on its way is lost, and only once',
  async ({ open: visit, server }) => {
    const page = await visit({ as: people.owner })
    const browserAsked: string[] = []
    page.on('dialog', (prompt) => {
      browserAsked.push(prompt.type())
      return prompt.accept()
    })
    async function signOut(answer: string) {
      await page.locator('.kv-user').click()
      await button(page, 'Sign out').click()
      await button(dialog(page), answer).click()
    }
    await openChat(page, conversations.care)
    const sending = server.intercept('POST /conversations/:id/messages', { hold: true, stage: 'before' })
    await write(page, 'On its way')
    await sending.reached
    await signOut('Cancel')
    sending.release()
    await expect.poll(() => server.app.db.messages.all().some(({ body }) => body === 'On its way')).toBe(true)

    const upload = server.intercept('POST /uploads*', { hold: true })
    await page
      .locator('input[type=file]')
      .first()
      .setInputFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') })
    await upload.reached
    await Promise.all([page.waitForEvent('load'), signOut('Leave')])
    await page.getByLabel('Work email').waitFor()
    expect(browserAsked).toEqual([])
  },
)

journey('what is sent again after its answer was lost is made once', async ({ open: visit, server }) => {
  const page = await visit({ as: people.owner })
  const groups = () => server.app.db.conversations.all().filter(({ title }) => title === 'Glaze tests').length
  await open(page, 'Chats')
  await button(page, 'New group').click()
  await dialog(page)
    .getByRole('textbox', { name: /name|title/i })
    .fill('Glaze tests')
  await dialog(page).getByRole('checkbox').first().check()
  server.intercept('POST /conversations', { drop: 'after', times: 1 })
  const create = dialog(page).getByRole('button', { name: /^Create group/ })
  await create.click()
  await dialog(page).getByRole('alert').waitFor()
  expect(groups()).toBe(1)
  await create.click()
  await dialog(page).waitFor({ state: 'detached' })
  expect(groups()).toBe(1)
})

journey('Back leads to where one was', async ({ open: visit }) => {
  const operator = await visit({ as: people.operator, locale: 'zh-CN', phone: true, path: '/admin/employees' })
  const list = operator.locator('.kv-table-frame')
  const depth = () => list.evaluate((box) => box.scrollTop)
  const last = list.getByRole('link').last()
  await last.scrollIntoViewIfNeeded()
  const before = await depth()
  expect(before).toBeGreaterThan(100)
  await last.click()
  await dialog(operator).waitFor()
  await operator.goBack()
  await expect.poll(depth).toBe(before)

  // Whoever opens a page anew begins at its top.
  const overview = operator.locator('.kv-console')
  const openOverview = async () => {
    await operator.getByRole('link', { name: '概览' }).click()
    await overview.getByText('合同即将到期').waitFor()
  }
  await openOverview()
  await overview.evaluate((page) => page.scrollTo(0, 200))
  await operator.goBack()
  await openOverview()
  expect(await overview.evaluate((page) => page.scrollTop)).toBe(0)

  const page = await visit({ as: people.owner })
  await open(page, 'Admin')
  await page.getByRole('tab', { name: 'Usage' }).click()
  await button(page, 'Last 90 days').click()
  const costs = page.locator('.kv-attribution')
  const trail = () => costs.getByRole('navigation').innerText()
  for (const steps of [1, 2, 3]) {
    await costs.getByRole('row').nth(1).click()
    await expect.poll(async () => (await trail()).split('›').length).toBe(steps + 2)
  }
  const followed = await trail()
  await costs.getByRole('button', { name: 'Open work item' }).first().click()
  await page.locator('.kv-titlebar').getByRole('button', { name: 'Back' }).click()
  await expect.poll(trail).toBe(followed)
  expect(await button(page, 'Last 90 days').getAttribute('aria-pressed')).toBe('true')
  for (const period of ['Last 7 days', 'Last 90 days']) await button(page, period).click()
  await expect.poll(trail).toBe('All departments')

  // A panel beside the chat takes the list's room in a narrower window.
  await resize(page, 1100)
  await openChat(page, conversations.weekly)
  await button(page, 'Groups').click()
  const chats = page.locator('.kv-convos')
  await chats.locator('[data-stop]').last().scrollIntoViewIfNeeded()
  const depthOfList = () => chats.evaluate((box) => box.scrollTop)
  // It moves on while it measures the rows that have come in sight.
  const depths = [0]
  await expect.poll(async () => depths.push(await depthOfList()) && depths.at(-1) === depths.at(-2)).toBe(true)
  const listDepth = depths.at(-1)
  expect(listDepth).toBeGreaterThan(0)
  await page.getByRole('log').getByRole('button', { name: '本周周会纪要' }).first().click()
  await chats.waitFor({ state: 'detached' })
  await button(page, 'Close document').click()
  await expect.poll(depthOfList).toBe(listDepth)
  expect(await button(page, 'Groups').getAttribute('aria-pressed')).toBe('true')
})

journey('what was done to an employee is said in the directory that it was opened from', async ({ open: visit }) => {
  const operator = await visit({ as: people.operator, locale: 'zh-CN', path: '/admin/employees' })
  await operator.getByRole('link', { name: '青简' }).click()
  await dialog(operator).waitFor()
  await operator.getByText('运行配置').click()
  await operator.getByRole('checkbox', { name: '锁定配置' }).uncheck()
  await button(operator, '保存配置').click()
  await dialog(operator).waitFor({ state: 'detached' })
  await operator.getByRole('heading', { name: '数字员工', exact: true }).waitFor()
  await operator.getByRole('status').getByText('员工配置已更新').waitFor()
})
