import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { conversations, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { fingerOn } from './finger'
import { journey } from './journey'

const ON_PHONE = { as: people.owner, phone: true }
const LAUNCH = '春茶器上新'

const tabs = (page: Page) => page.getByRole('navigation', { name: 'Kovra' })
const sheet = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
const chat = (page: Page) => sheet(page, 'Conversation')
const leftOf = async (piece: Locator) => (await piece.boundingBox())?.x
const atRest = (piece: Locator) => expect.poll(() => leftOf(piece)).toBe(0)

async function openChat(page: Page, title: string) {
  await page.getByRole('button', { name: title }).first().tap()
  await chat(page).getByRole('log').waitFor()
  await atRest(chat(page))
}

/** The phone app, whose plug-ins say what `tell` gives them. */
const asPhoneApp = (page: Page) =>
  page.addInitScript(`{
    const addListener = (name, listener) => addEventListener(name, ({ detail }) => listener(detail))
    window.Capacitor = {
      isNativePlatform: () => true, getPlatform: () => 'ios',
      Plugins: { Keyboard: { addListener }, App: { addListener, exitApp: async () => document.body.dataset.exited = 'yes' } },
    }
  }`)
const tell = (page: Page, name: string, detail = {}) =>
  page.evaluate((event) => dispatchEvent(new CustomEvent(event.name, event)), { name, detail })

journey(
  'a sheet dragged 120 px returns, one dragged 131 px closes, and a mostly vertical drag scrolls',
  async ({ open }) => {
    const page = await open(ON_PHONE)
    const finger = await fingerOn(page)
    await openChat(page, LAUNCH)
    expect(await tabs(page).count()).toBe(0)

    const messages = chat(page).getByRole('log')
    const scrolled = () => messages.evaluate((log) => log.scrollTop)
    await expect.poll(scrolled).toBeGreaterThan(0)
    const before = await scrolled()
    await finger.down(messages)
    await finger.move(140, 200)
    expect(await leftOf(chat(page))).toBe(0)
    await finger.up()
    await expect.poll(scrolled).toBeLessThan(before)

    await page.keyboard.press('Escape')
    await openChat(page, people.kilnMaster.name)

    async function dragSlowly(distance: number) {
      await finger.down(messages)
      await finger.move(distance - 1, 10)
      // Only the last move counts for the speed.
      await finger.move(1, 0, 1)
      await expect.poll(() => leftOf(chat(page))).toBe(distance)
      await finger.up()
    }
    await dragSlowly(120)
    await atRest(chat(page))
    await dragSlowly(131)
    await chat(page).waitFor({ state: 'detached' })
    await atRest(tabs(page))
  },
)

journey('wide code in a sheet scrolls sideways, and back, without taking the sheet along', async ({ open, server }) => {
  server.say(conversations.withMember, people.member.id, `\`\`\`\n${'wide '.repeat(60)}\n\`\`\``)
  const page = await open(ON_PHONE)
  const finger = await fingerOn(page)
  await openChat(page, people.member.name)
  const code = chat(page).locator('[tabindex="0"]', { hasText: 'wide wide' }).last()
  await finger.drag(code, -150, 0)
  await expect.poll(() => code.evaluate((box) => box.scrollLeft)).toBeGreaterThan(0)
  await finger.down(code)
  await finger.move(150, 0)
  expect(await leftOf(chat(page))).toBe(0)
})

journey(
  'in the app the keyboard never covers the field, and the back button closes one layer at a time',
  async ({ open }) => {
    const page = await open({ ...ON_PHONE, prepare: asPhoneApp })
    await openChat(page, LAUNCH)
    const field = chat(page).getByRole('textbox')
    await field.tap()
    await tell(page, 'keyboardWillShow', { keyboardHeight: 336 })
    await expect
      .poll(() => field.evaluate((box) => innerHeight - box.getBoundingClientRect().bottom))
      .toBeGreaterThan(336)
    await tell(page, 'keyboardWillHide')

    await chat(page).getByRole('button', { name: LAUNCH }).first().tap()
    for (const name of ['Conversation details', 'Conversation']) {
      await atRest(sheet(page, name))
      await tell(page, 'backButton', { canGoBack: false })
      await sheet(page, name).waitFor({ state: 'detached' })
    }
    await page.getByRole('button', { name: 'Open search' }).tap()
    await tell(page, 'backButton', { canGoBack: false })
    await page.getByRole('button', { name: 'Open search' }).waitFor()
    expect(await page.locator('body').getAttribute('data-exited')).toBeNull()
  },
)

journey('tabs, segments and overlaid pages work by keys alone, and give the focus back', async ({ open }) => {
  const page = await open({ ...ON_PHONE, dark: true })
  await tabs(page)
    .getByRole('button', { name: /^Chats \d+$/ })
    .waitFor()
  await tabs(page).getByRole('button', { name: 'Work' }).press('Enter')
  await page.getByRole('toolbar').getByRole('button', { name: 'Work' }).press('ArrowLeft')
  await page.getByRole('heading', { name: 'To-do', level: 1 }).waitFor()
  expect(await accessibilityFaults(page)).toEqual([])

  await tabs(page).getByRole('button', { name: 'Me', exact: true }).press('Enter')
  const approvals = page.getByRole('button', { name: 'Approvals' })
  await approvals.press('Enter')
  await atRest(sheet(page, 'Approvals'))
  expect(await accessibilityFaults(page)).toEqual([])
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await approvals.and(page.locator(':focus')).waitFor()
  expect(await tabs(page).locator('[aria-current]').innerText()).toBe('Me')
})

journey('the open chat and its draft stay when the window changes between phone and desktop size', async ({ open }) => {
  const page = await open({ as: people.owner, context: { viewport: { width: 390, height: 844 } } })
  const draft = page.getByRole('textbox').filter({ hasText: 'half a thought' })
  await page.getByRole('button', { name: people.kilnMaster.name }).first().click()
  await chat(page).getByRole('textbox').fill('half a thought')

  await page.setViewportSize({ width: 1440, height: 900 })
  await page.getByRole('combobox', { name: 'Search', exact: true }).waitFor()
  await page.getByRole('heading', { name: people.kilnMaster.name }).waitFor()
  await draft.waitFor()

  await page.setViewportSize({ width: 390, height: 844 })
  await atRest(chat(page))
  await draft.waitFor()
})
