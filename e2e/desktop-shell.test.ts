import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { SearchResults } from '@/core/api/chat/search'
import { companies, employees, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { journey } from './journey'
import { setInFront } from './stand-ins'

const sidebar = (page: Page) => page.getByRole('navigation', { name: 'Kovra' })
const entry = (page: Page, name: string) => sidebar(page).getByRole('button', { name: new RegExp(`^${name}`) })
const currentEntry = async (page: Page) =>
  (await sidebar(page).locator('[aria-current="page"]').innerText()).split('\n')[0]
const header = (page: Page) => page.locator('.kv-titlebar')
const searchField = (page: Page) => header(page).getByRole('combobox', { name: 'Search' })
const userButton = (page: Page, { name }: { name: string }) => header(page).getByRole('button', { name })
const hasFocus = (page: Page, name: string) => page.getByRole('button', { name }).and(page.locator(':focus')).waitFor()
const composer = (page: Page) => page.getByRole('main').getByRole('textbox')

journey('ten pages forth and ten times back are the same pages, once each', async ({ open }) => {
  const page = await open({ as: people.owner })
  // Among them are all that set a view of their own, which could push a second step.
  const road = [
    'To-do',
    'Work',
    'Chats',
    'Calendar',
    'Digital staff',
    'Docs',
    'Chats',
    'Knowledge',
    'Admin',
    'Projects',
  ]
  for (const name of road) await entry(page, name).dblclick()
  await page.getByRole('heading', { name: 'Projects', exact: true }).waitFor()

  const back = header(page).getByRole('button', { name: 'Back' })
  await back.focus()
  const met = []
  for (const _ of road) {
    await page.keyboard.press('Enter')
    met.unshift(await currentEntry(page))
  }
  expect(met).toEqual(['Home', ...road.slice(0, -1)])
  expect(await back.count()).toBe(0)

  // With the last step the company's name takes the button's place, but not under the next press.
  await entry(page, 'Work').click()
  await back.click()
  await back.waitFor({ state: 'detached' })
  await page.mouse.down()
  await page.mouse.up()
  expect(await page.getByTitle('Switch workspace').getAttribute('aria-expanded')).toBe('false')
})

journey('titles stand in one place, whichever page comes next', async ({ open }) => {
  const page = await open({ as: people.owner })
  const pages = {
    Home: 'Kovra workspace',
    'To-do': 'To-do',
    Work: 'Work',
    'Digital staff': /staff|employees/i,
    Calendar: 'Calendar',
  }
  const places = new Set<string>()
  for (const [name, title] of Object.entries(pages)) {
    await entry(page, name).click()
    const place = await page.getByRole('heading', { level: 1, name: title }).boundingBox()
    places.add(`${place?.x} ${place?.y}`)
  }
  expect([...places]).toHaveLength(1)
})

journey('entries and badges are those of the person', async ({ open, server }) => {
  server.intercept('GET /kovra/*usable*', { edit: (usable: object) => ({ ...usable, headOf: ['kilns'] }) })
  const [owner, admin, member] = await Promise.all([
    open({ as: people.owner }),
    open({ as: people.admin }),
    open({ as: people.member }),
  ])
  await sidebar(admin).getByRole('button', { name: 'Chats 99+' }).waitFor()
  await sidebar(owner)
    .getByRole('button', { name: /^Approvals \d/ })
    .waitFor()
  await sidebar(owner)
    .getByRole('button', { name: /^To-do \d/ })
    .waitFor()
  await entry(member, 'Budgets').waitFor()
  expect([await entry(owner, 'Budgets').count(), await entry(member, 'Admin').count()]).toEqual([0, 0])

  await userButton(admin, people.admin).click()
  await admin.getByRole('button', { name: 'Personal settings' }).waitFor()
  expect(await admin.getByRole('button', { name: 'Agent chats' }).count()).toBe(0)
})

journey('an open window follows a switched feature as soon as someone looks at it again', async ({ open, server }) => {
  const page = await open({ as: people.owner })
  await entry(page, 'Requirements').click()
  await setInFront(page, false)
  const operator = await server.signIn(people.operator.email)
  await operator.put(`/admin/kovra/companies/${companies.songjian}/flags/kovra_requirements`, { enabled: false })
  await setInFront(page, true)
  await entry(page, 'Requirements').waitFor({ state: 'detached' })
  expect(await currentEntry(page)).toBe('Home')
})

journey(
  'the search asks once for quick letters, orders and cuts its groups, and opens by keys',
  async ({ open, server }) => {
    const page = await open({ as: people.owner })
    const many = (answer: SearchResults) => ({
      ...answer,
      participants: [...Array(10).keys()].map((n) => ({ ...answer.participants[0], id: `p${n}` })),
    })
    await searchField(page).focus()
    // In one task, so that no load on the machine can come between the two letters.
    await page.evaluate(() => [...'青简'].map((letter) => document.execCommand('insertText', false, letter)))
    await page.getByRole('option').first().waitFor()
    expect(server.requests.filter((line) => line.includes('/search'))).toEqual([`GET /search?q=${encodeURI('青简')}`])
    await page.keyboard.press('Enter')
    await page.getByRole('heading', { name: '青简' }).waitFor()
    expect(await searchField(page).inputValue()).toBe('')

    server.intercept('GET /search', { edit: many, times: 1 })
    await page.keyboard.insertText('青')
    const groups = page.getByRole('listbox').getByRole('group')
    await expect.poll(() => groups.locator('p').allInnerTexts()).toEqual(['People', 'Chats', 'Messages'])
    expect(await groups.first().getByRole('option').count()).toBe(6)
    expect(await accessibilityFaults(page)).toEqual([])
    for (let row = 0; row < 6; row++) await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    await composer(page).waitFor()

    await searchField(page).fill('nothing like this')
    await page.getByText('No matches').waitFor()
    await sidebar(page).getByText('珂沃').click()
    await page.getByRole('listbox').waitFor({ state: 'detached' })
    await searchField(page).focus()
    await page.getByText('No matches').waitFor()
    await page.keyboard.press('Escape')
    expect([await searchField(page).inputValue(), await page.getByRole('listbox').count()]).toEqual(['', 0])
  },
)

journey(
  'an older answer never replaces a newer one, and a quick Enter opens what was typed last',
  async ({ open, server }) => {
    const page = await open({ as: people.owner })
    const older = server.intercept('GET /search', { hold: true, times: 1 })
    await searchField(page).fill(people.admin.name)
    await older.reached
    await searchField(page).fill(employees.writer.name)
    const first = page.getByRole('option').first()
    await first.getByText(employees.writer.name).waitFor()
    older.release()

    const newest = server.intercept('GET /search', { hold: true })
    await searchField(page).fill(people.kilnMaster.name)
    await page.keyboard.press('Enter')
    await newest.reached
    expect(await first.innerText()).toContain(employees.writer.name)
    newest.release()
    await page.getByRole('main').getByRole('heading', { name: people.kilnMaster.name }).waitFor()
  },
)

journey('the user menu works by keys alone, and signs out although the server fails', async ({ open, server }) => {
  server.intercept('GET /computers', {
    edit: (all: object[]) => all.map((each) => ({ ...each, daemon_outdated: true })),
  })
  const page = await open({ as: people.owner })
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key)
  }
  async function openMenu() {
    await press('Enter')
    await page.getByRole('dialog').and(page.locator(':focus')).waitFor()
  }
  await searchField(page).focus()
  await press('Tab')
  await openMenu()
  await page.getByRole('dialog').getByText('needs updating').waitFor()
  expect(await accessibilityFaults(page, { within: '.kv-layer' })).toEqual([])
  await press('ArrowUp', 'ArrowUp', 'Enter')
  await page.getByRole('option', { name: 'Dark' }).waitFor()
  await press('ArrowDown', 'ArrowDown', 'Enter')
  await page.locator('html.dark').waitFor()
  expect(await accessibilityFaults(page, { contrastOnly: true })).toEqual([])
  await press('Escape')
  await hasFocus(page, people.owner.name)

  await openMenu()
  await press('ArrowDown', 'ArrowDown', 'Enter')
  await page.getByRole('dialog', { name: 'What employees remember about me' }).waitFor()
  await press('Escape')
  await hasFocus(page, people.owner.name)

  server.intercept('POST /auth/logout', { drop: 'before' })
  await openMenu()
  await Promise.all([page.waitForEvent('load'), press('ArrowUp', 'Enter')])
  await page.getByLabel('Work email').waitFor()
})

journey('a change of company shows nothing of the old one, however late the answers come', async ({ open, server }) => {
  const page = await open({ as: people.owner })
  await entry(page, 'Chats').click()
  await page.getByRole('main').getByText(people.kilnMaster.name).first().click()
  await composer(page).waitFor()
  // Only a few are held: a browser opens six connections, and the switch needs some.
  const old = server.intercept(/^GET .*\/(dashboard|search)\b/, { hold: true })
  await entry(page, 'Home').click()
  await searchField(page).fill(people.kilnMaster.name)
  await expect.poll(() => old.hits).toBeGreaterThan(1)

  const ofNewCompany = (request: Request) => request.headers.get('x-company-id') === companies.banshan
  const fresh = server.intercept(/^GET .*\/(conversations|participants|todo\/count)$/, {
    hold: true,
    when: ofNewCompany,
  })
  await header(page).getByTitle('Switch workspace').click()
  await page.getByRole('dialog').getByRole('button', { name: '半山' }).click()
  await header(page).getByText('半山').waitFor()
  expect([await currentEntry(page), await searchField(page).inputValue()]).toEqual(['Home', ''])
  expect(await header(page).getByRole('button', { name: 'Back' }).count()).toBe(0)

  const seen = await page.evaluateHandle(() => {
    const texts = new Set([document.body.textContent])
    const watcher = new MutationObserver(() => texts.add(document.body.textContent))
    watcher.observe(document.body, { subtree: true, childList: true, characterData: true })
    return texts
  })
  old.release()
  await entry(page, 'Chats').click()
  fresh.release()
  await page.getByRole('main').getByText('开业筹备').first().waitFor()
  expect(await seen.evaluate((texts) => [...texts].join())).not.toMatch(/松间|春茶器|顾长青|阿砚|99\+/)
})

journey('who chose dark gets a dark first frame, before any of our code has arrived', async ({ open }) => {
  const page = await open({
    storage: { 'mirvox.appearance': 'dark' },
    prepare: (page) => page.route('**/assets/*.js', (route) => route.abort()),
  })
  const ground = await page.evaluate(() => getComputedStyle(document.body).backgroundColor)
  expect(Math.max(...(ground.match(/\d+/g) ?? []).map(Number))).toBeLessThan(50)
  expect(ground).not.toContain('rgba')
})

journey('a lost connection is told once it lasts, and no longer', async ({ open, server }) => {
  const page = await open({ as: people.owner })
  const notice = page.getByRole('status').getByText('Connection lost')
  await expect.poll(() => server.socketCount()).toBe(1)
  const outage = server.intercept('POST /auth/ws-ticket', { hold: true })
  const cutAt = Date.now()
  server.cutSockets()
  await notice.waitFor()
  expect(Date.now() - cutAt).toBeGreaterThanOrEqual(2000)
  outage.release()
  await notice.waitFor({ state: 'detached' })
})

journey('a page whose code is out of reach offers a retry, and leaves the shell standing', async ({ open }) => {
  const page = await open({
    as: people.owner,
    prepare: (page) => page.route('**/me-view-*.js', (route) => route.abort()),
  })
  async function openSettings() {
    await header(page).getByText(people.owner.name).click()
    await page.getByRole('button', { name: 'Personal settings' }).click()
  }
  await openSettings()
  await page.getByRole('alert').getByText('Could not load').waitFor()
  await page.unrouteAll()
  await Promise.all([page.waitForEvent('load'), page.getByRole('button', { name: 'Retry' }).click()])
  await openSettings()
  await page.getByRole('main').getByText(people.owner.email).waitFor()
})

journey('the desktop app fills its window and says how this computer is doing', async ({ open }) => {
  const status = {
    supported: true,
    installed: true,
    paired: true,
    consentRecorded: true,
    running: false,
    purpose: 'workspace',
  }
  const prepare = (page: Page) =>
    page.addInitScript(`window.mirvox = {
      isDesktop: true, platform: 'darwin', computerHelper: { status: async () => (${JSON.stringify(status)}) },
    }`)
  const [admin, member] = await Promise.all([open({ as: people.admin, prepare }), open({ as: people.member, prepare })])
  await admin.getByRole('button', { name: 'This computer: paused' }).click()
  expect(await currentEntry(admin)).toBe('Admin')
  expect(await sidebar(admin).boundingBox()).toMatchObject({ x: 0, y: 0, height: 900 })
  await member.getByTitle('Only an owner or admin').waitFor()
  expect(await member.getByRole('button', { name: 'This computer' }).count()).toBe(0)
})
