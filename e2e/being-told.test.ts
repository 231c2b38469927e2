import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { companies, conversations, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { journey } from './journey'
import { callsOf, desktopApp, emit, phoneApp, setInFront } from './stand-ins'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const card = (page: Page, text: string) => page.locator('[aria-live]').getByRole('button', { name: text })
const chatsEntry = (page: Page) => page.getByRole('navigation').getByRole('button', { name: /^Chats/ })
const unread = async (page: Page) => (await chatsEntry(page).textContent())?.replace('Chats', '')
const composer = (page: Page) => page.locator('[contenteditable="true"]')

journey('in front a badge, in the background a toast with a chime, muted neither', async ({ open, server }) => {
  const tones: number[] = []
  async function prepare(page: Page) {
    await page.exposeFunction('hear', (hertz: number) => tones.push(hertz))
    await page.addInitScript(`{
      const { start } = OscillatorNode.prototype
      OscillatorNode.prototype.start = function (at) { hear(this.frequency.value); start.call(this, at) }
    }`)
  }
  const page = await open({ as: people.owner, prepare })
  await expect.poll(() => unread(page)).toMatch(/\d/)
  await expect.poll(server.socketCount).toBe(1)
  const before = Number(await unread(page))
  // Sound is allowed only after a gesture.
  await page.keyboard.press('a')

  server.say(conversations.withMember, people.member.id, 'While you look')
  await expect.poll(() => unread(page)).toBe(`${before + 1}`)
  await setInFront(page, false)
  server.say(conversations.kilns, people.kilnMaster.id, 'Muted')
  server.say(conversations.care, people.admin.id, 'While you were away')
  await card(page, 'While you were away').hover()
  expect(await card(page, '').count()).toBe(1)
  expect(await unread(page)).toBe(`${before + 2}`)
  await expect.poll(() => tones).toEqual([1568, 784, 2093, 1046.5])
  expect(await accessibilityFaults(page)).toEqual([])

  await card(page, 'While you were away').click()
  await composer(page).waitFor()
  await page.getByRole('main').getByText('While you were away', { exact: true }).waitFor()
})

journey('the desktop app’s notification window shows what the main window hands it', async ({ open, server }) => {
  const main = await open({ as: people.owner, prepare: desktopApp })
  await expect.poll(() => unread(main)).toMatch(/\d/)
  await expect.poll(server.socketCount).toBe(1)
  const corner = await main.context().newPage()
  const asked: string[] = []
  corner.on('request', (request) => asked.push(request.url()))
  await corner.goto(`${server.url}/#notifications`)
  await expect.poll(() => callsOf(corner)).toEqual([['ready']])

  await emit(main, 'focus', false)
  server.interceptEvents('message.new', { repeat: true, times: 1 })
  server.say(conversations.withKilnMaster, people.kilnMaster.id, 'The kiln is cool')
  await card(corner, 'The kiln is cool').hover()
  await corner.getByTitle('4 unread in this conversation').waitFor()
  await expect.poll(() => callsOf(corner)).toContainEqual(['painted'])
  expect((await callsOf(corner)).slice(1, 3)).toEqual([
    ['setInteractive', true],
    ['setHeight', 76],
  ])

  const mention = { documentId: 'd', documentTitle: 'Glazes', mentionerId: people.admin.id, mentionerName: 'Zhou' }
  server.write(() =>
    server.app.hub.emit(
      { companyId: companies.songjian, members: [people.owner.id] },
      { type: 'doc.mention', ...mention, mentionedIds: [people.owner.id] },
    ),
  )
  await card(main, 'mentioned you in “Glazes”').waitFor()
  expect(await card(main, '').count()).toBe(1)

  await card(corner, 'The kiln is cool').click()
  await main.getByRole('main').getByText('The kiln is cool', { exact: true }).waitFor()
  await expect.poll(async () => (await callsOf(corner)).at(-1)).toEqual(['setInteractive', false])

  for (const number of [1, 2, 3, 4, 5, 6]) server.say(conversations.care, people.admin.id, `Number ${number}`)
  await card(corner, 'Number 6').waitFor()
  await card(corner, 'Number 1').waitFor({ state: 'detached' })
  await button(corner, 'Dismiss').last().click()
  await expect.poll(() => card(corner, 'Number').count()).toBe(4)
  expect(asked.filter((url) => /\/api\/(?!files|uploads)/.test(url))).toEqual([])
})

journey('an update is offered, downloaded and installed; a failed check says why', async ({ open }) => {
  const page = await open({ as: people.owner, prepare: desktopApp })
  const banner = page.getByRole('complementary', { name: 'Kovra Update' })
  await expect.poll(() => callsOf(page)).toContainEqual(['getInfo'])
  await emit(page, 'command', 'check-update')
  await button(page, 'Check again').click()
  await page.getByText('no route to host', { exact: true }).waitFor()
  await page.keyboard.press('Escape')

  await emit(page, 'update', { status: 'update-available' })
  await banner.getByText('New Kovra available v1.5.0').waitFor()
  await button(page, 'Update').click()
  await page.getByRole('heading', { name: 'Faster', exact: true }).waitFor()
  await page.getByText('####### <b>plain</b>').waitFor()
  await button(page, 'Download').click()
  await emit(page, 'update', { status: 'downloading', percent: null, transferred: null })
  await page.getByRole('dialog').getByText('0% · 0 B / 0 B').waitFor()
  await emit(page, 'update', { status: 'downloading', percent: 49.6, transferred: 1536, total: 3072 })
  await page.getByRole('dialog').getByText('50% · 1.5 KB / 3.0 KB').waitFor()
  expect(await accessibilityFaults(page)).toEqual([])

  await emit(page, 'update', { status: 'update-downloaded' })
  await button(page, 'Later').click()
  await banner.getByRole('button', { name: 'Dismiss' }).click()
  await banner.waitFor({ state: 'detached' })
  await page.getByRole('banner').getByText(people.owner.name).click()
  await button(page, 'Personal settings').click()
  await button(page, 'Check for updates').click()
  await button(page, 'Restart now').click()
  expect((await callsOf(page)).slice(-1)).toEqual([['install']])
})

journey(
  'a failed registration is run again; a tapped push opens its company and page; signing out unregisters first',
  async ({ open, server }) => {
    server.intercept('POST /push/register', { status: 503, body: { error: 'Push is resting' }, times: 1 })
    const page = await open({ as: people.owner, phone: true, prepare: phoneApp })
    const devices = () => server.app.db.devices.all()
    const company = () => page.evaluate(() => localStorage.getItem('mirvox.auth.company'))
    const tap = (data: object) => emit(page, 'pushNotificationActionPerformed', { notification: { data } })
    await button(page, 'Me').tap()
    await button(page, 'Push notifications').tap()
    await page.getByText('Push is resting').waitFor()
    await page.getByRole('button', { name: 'Register again' }).tap()
    await expect.poll(devices).toMatchObject([{ userId: people.owner.id, platform: 'android' }])

    await tap({ companyId: 'left-long-ago', conversationId: conversations.care })
    expect(await company()).toBe(companies.songjian)
    await tap({ companyId: companies.harbor, conversationId: conversations.englishGroup })
    await composer(page).waitFor()
    expect(await company()).toBe(companies.harbor)

    await tap({ kind: 'todo', companyId: companies.songjian })
    await page.getByRole('button', { name: /^To-do/, pressed: true }).waitFor()
    expect(await company()).toBe(companies.songjian)

    await button(page, 'Me').tap()
    await page.getByRole('button', { name: 'Sign out' }).tap()
    await page.getByLabel('Work email').waitFor()
    expect(devices()).toEqual([])
  },
)
