import type { Locator, Page } from 'playwright-core'
import { afterEach, expect, vi } from 'vitest'
import { conversations, employees, people, type TestServer } from '../server/testing'
import { DAY, MINUTE } from '../server/time'
import { accessibilityFaults } from './browser'
import { messagesOn, openChat } from './chat'
import { journey } from './journey'

afterEach(() => void vi.useRealTimers())

const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true }).first()
const editorOn = (page: Page) => page.getByRole('dialog', { name: /^(New event|Edit event|新建日程|编辑日程)$/ })
const toastOn = (page: Page, text: string) => page.getByRole('status').getByText(text)

function clearCalendar(server: TestServer) {
  const { events } = server.app.db
  server.write(() => events.remove(events.all()))
}

async function openCalendar(page: Page) {
  await button(page.getByRole('navigation'), 'Calendar').click()
  return page.getByRole('complementary', { name: 'Upcoming' })
}

async function tabTo(page: Page, target: Locator) {
  await target.waitFor()
  while (!(await target.evaluate((element) => element.matches(':focus')))) await page.keyboard.press('Tab')
}

journey(
  'without a mouse, a weekly task is planned for Monday morning in Shanghai, reminds and reports',
  async ({ server, open }) => {
    // 06:50 on the coming Monday there, which in UTC is still Sunday.
    const sunday = new Date(Date.now() + (7 - new Date().getUTCDay()) * DAY).setUTCHours(22, 50, 0, 0)
    clearCalendar(server)
    vi.setSystemTime(sunday)
    const page = await open({
      as: people.owner,
      context: { timezoneId: 'Asia/Shanghai' },
      prepare: (page) => page.clock.setFixedTime(sunday),
    })
    const upcoming = await openCalendar(page)
    const editor = editorOn(page)
    const press = async (target: Locator, key = 'Space') => {
      await tabTo(page, target)
      await page.keyboard.press(key)
    }

    await press(button(upcoming, 'Schedule something'))
    await editor.locator('input:focus').waitFor()
    await page.keyboard.type('Weekly stock\n')
    await editor.getByText('Choose who this task is assigned to.').waitFor()
    await press(editor.getByLabel('Recurring'))
    await press(button(editor, 'Mon'))
    await press(editor.getByLabel('Remind me beforehand'))
    await press(button(editor, '10m'), 'ArrowLeft')
    await press(editor.getByRole('radio').first())
    const writer = editor.getByRole('radio', { name: employees.writer.name })
    while (!(await writer.isChecked())) await page.keyboard.press('ArrowDown')
    await tabTo(page, editor.getByRole('textbox', { name: 'Prompt' }))
    await page.keyboard.type('Send me the files')
    expect(await accessibilityFaults(page, { within: '[role="dialog"]' })).toEqual([])
    await press(button(editor, 'Schedule'))

    await upcoming.getByText('Today · 07:00 · every week · Mon').waitFor()
    await press(page.getByRole('group', { name: /^Monday/ }).getByRole('button', { name: 'Weekly stock' }), 'Enter')
    expect(await editor.locator('[aria-pressed="true"]').allTextContents()).toEqual(
      expect.arrayContaining(['Mon', '5m']),
    )
    await page.keyboard.press('Escape')
    expect(await accessibilityFaults(page)).toEqual([])

    vi.setSystemTime(sunday + 5 * MINUTE)
    await page.getByText('Calendar reminder').waitFor()
    vi.setSystemTime(sunday + 10 * MINUTE)
    const messages = await openChat(page, conversations.withWriter)
    await messages.getByText('找到了').waitFor()
    await messages.getByText('Weekly stock').click()
    const peek = page.getByRole('complementary', { name: 'Weekly stock' })
    await peek.getByText('weekly on Mon').waitFor()

    await button(peek, 'Delete').click()
    await button(page.getByRole('dialog'), 'Delete').click()
    await peek.waitFor({ state: 'detached' })
    expect(server.app.db.events.all()).toEqual([])
  },
)

journey('a drag, a click and the context menu each begin an event at their time', async ({ server, open }) => {
  clearCalendar(server)
  const page = await open({
    as: people.owner,
    context: { timezoneId: 'America/Los_Angeles' },
    prepare: (page) => page.clock.setFixedTime('2024-03-10T20:00Z'),
  })
  await openCalendar(page)
  const day = (date: number) => page.getByRole('group', { name: new RegExp(`March ${date}$`) })
  const atHour = (hour: number) => ({ x: 40, y: hour * 48 + 6 })
  async function prefilled() {
    await editorOn(page).waitFor()
    const times = await editorOn(page)
      .getByRole('button', { name: /^(Starts|Ends)/ })
      .allTextContents()
    await page.keyboard.press('Escape')
    return times.map((time) => time.replace(/, 2024 ?/, '')).join(' to ')
  }

  // The clocks go forward on this day.
  await day(10).dragTo(day(11), { sourcePosition: atHour(15.5), targetPosition: atHour(14) })
  expect(await prefilled()).toBe('Mar 10 14:00 to Mar 10 16:00')
  await day(10).click({ position: atHour(23.5) })
  expect(await prefilled()).toBe('Mar 10 23:30 to Mar 11 00:30')
  await day(12).click({ position: atHour(20), button: 'right' })
  await page.getByRole('menuitem', { name: 'New event at 20:00' }).click()
  expect(await prefilled()).toBe('Mar 12 20:00 to Mar 12 21:00')

  await button(page, 'Month').click()
  await day(5).click()
  expect(await prefilled()).toBe('Mar 5 09:00 to Mar 5 10:00')
  await day(12).dragTo(day(8))
  expect(await prefilled()).toBe('Mar 8 to Mar 12')
})

journey('a failed load, a task that cannot run and an event that goes are each said', async ({ server, open }) => {
  const page = await open({ as: people.owner })
  const failing = server.intercept('GET /calendar/events', { status: 500 })
  const upcoming = await openCalendar(page)
  await button(upcoming, 'Retry').waitFor()
  failing.release()
  await button(upcoming, 'Retry').click()

  const refusal = 'run-now: skipped — Its author or its assignee has left'
  const row = upcoming.getByRole('listitem').filter({ hasText: '下月市集备货' })
  await button(row, 'Run now').click()
  await toastOn(page, refusal).click()
  await button(row, '下月市集备货').click()
  await button(editorOn(page), 'Run now').click()
  await editorOn(page).getByText(refusal).waitFor()
  await page.keyboard.press('Escape')

  server.say(conversations.empty, people.admin.id, 'ce-next-market card-kyusu-price')
  const messages = await openChat(page, conversations.empty)
  await messages.getByText('确认松烟急须的定价').first().click()
  const card = page.getByRole('complementary', { name: '上架' }).locator('li', { hasText: 'Opened from chat' })
  server.intercept(/PATCH \/boards/, { status: 500 })
  await button(card, /^Due date/).click()
  await page.getByRole('dialog').locator('[aria-current="date"]').click()
  await card.getByText('Could not save due date').waitFor()

  await messages.getByText('下月市集备货').first().click()
  await button(page.getByRole('complementary', { name: '下月市集备货' }), 'Run now').click()
  await toastOn(page, refusal).waitFor()
  await (await server.signIn(people.owner.email)).delete('/calendar/events/ce-next-market')
  await page.getByText('Event unavailable').waitFor()
})

journey('in Chinese on an English phone, a task is planned for a picked day and run', async ({ server, open }) => {
  clearCalendar(server)
  const page = await open({ as: people.owner, phone: true, locale: 'zh-CN', context: { locale: 'en-US' } })
  await page.getByRole('navigation').getByRole('button').last().tap()
  await button(page, /日历/).tap()
  await button(page, '下个月').tap()
  await button(page, /月15日/).tap()
  await button(page, '添加日程').tap()
  await editorOn(page).getByRole('textbox', { name: '标题' }).fill('盘点')
  await editorOn(page).getByRole('radio', { name: employees.steward.name }).check()
  await button(editorOn(page), '创建日程').tap()

  await button(page, /月15日.*1 个事件/).waitFor()
  expect(await accessibilityFaults(page)).toEqual([])
  await button(page, /盘点 09:00 – 10:00/).tap()
  await button(editorOn(page), '立即执行').tap()
  await toastOn(page, '已开始执行').waitFor()
  expect((await toastOn(page, '已开始执行').boundingBox())?.x).toBeGreaterThanOrEqual(0)
  await editorOn(page).waitFor({ state: 'detached' })
  await button(page, '返回').tap()
  await page.getByRole('navigation').getByRole('button').first().tap()
  await page.getByText(employees.steward.name, { exact: true }).first().tap()
  await messagesOn(page).getByText('盘点', { exact: true }).waitFor()
})
