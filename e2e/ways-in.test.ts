import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { tables } from '@/catalogues/tables'
import type { Invitation } from '@/core/api/company/companies'
import { found } from '../server/http/refusal'
import { companies, conversations, invitees, people, type TestServer } from '../server/testing'
import { accessibilityFaults } from './browser'
import { composerOn, openChat } from './chat'
import { journey } from './journey'

const { base, product } = tables.en
const button = (page: Page, name = '') => page.getByRole('button', { name, exact: true })
const heading = (page: Page, name = '') => page.getByRole('heading', { name })
const isInside = (page: Page, person: { name: string }) => page.getByRole('banner').getByText(person.name).waitFor()
const storedToken = (page: Page) => page.evaluate(() => localStorage.getItem('mirvox.auth.token'))
const ANYONE = { multiUse: true, role: 'member', note: null }
const pathOf = (link = '') => link.replace(/^http:\/\/[^/]+/, '')
const invitationOf = (server: TestServer, email: string) =>
  pathOf(server.outbox().find((mail) => mail.to === email && mail.link?.includes('/invite/'))?.link)

async function askForCode(page: Page, server: TestServer, email: string) {
  await page.getByLabel('Work email').fill(email)
  await page.keyboard.press('Enter')
  await page.getByLabel('Six-digit code').waitFor()
  return server.outbox().find((mail) => mail.to === email && mail.code)?.code ?? ''
}

journey(
  'a code signs in; a failing server is not blamed on the person, a wrong code is named',
  async ({ open, server }) => {
    const page = await open()
    server.intercept('POST /kovra/auth/code/request', { status: 502, times: 1 })
    await page.getByLabel('Work email').fill(people.owner.email)
    await page.keyboard.press('Enter')
    await page.getByText("Can't reach the server").waitFor()

    const code = await askForCode(page, server, people.owner.email)
    await page.keyboard.type(code === '000000' ? '111111' : '000000')
    await page.getByText('That code is wrong').waitFor()
    expect(await accessibilityFaults(page)).toEqual([])

    await page.keyboard.type(`${code.slice(0, 3)} ${code.slice(3)}`)
    await isInside(page, people.owner)
    await page.locator('main:focus').waitFor()
    await page.reload()
    await isInside(page, people.owner)
  },
)

journey(
  'a one-time link survives an outage, works once and leaves the address; a reset view does not replay it',
  async ({ open, server }) => {
    const path = pathOf(server.loginLink(people.admin.email))
    const nonsense = server.intercept('GET /kovra/dashboard', { body: {} })
    server.intercept('POST /kovra/auth/link', { drop: 'after', times: 1 })
    const first = await open({ path })
    await button(first, 'Try again').click()
    await heading(first, 'Something cracked').waitFor()
    nonsense.release()
    await button(first, 'Reset view').click()
    await isInside(first, people.admin)
    const second = await open({ path })
    await second.getByText('no longer valid').waitFor()
    expect([first.url(), second.url()]).toEqual([`${server.url}/`, `${server.url}/`])
    await button(second, 'Sign in').click()
    await second.getByLabel('Work email').waitFor()
  },
)

journey(
  'a token in a link replaces a session once it has proved good, and asks whom it would sign out',
  async ({ open, server }) => {
    const page = await open({ as: people.owner, path: '/?first#token=forged' })
    await isInside(page, people.owner)
    expect(page.url()).not.toContain('forged')
    expect(await storedToken(page)).not.toBe('forged')

    const { token } = await server.signIn(people.admin.email)
    const follow = (query: string) => page.goto(`${server.url}/?${query}#token=${token}`)
    const question = page.getByRole('dialog', { name: 'Switch to another account?' })
    const proof = server.intercept('GET /auth/me', {
      status: 503,
      times: 1,
      when: ({ headers }) => headers.get('authorization') === `Bearer ${token}`,
    })
    await follow('second')
    await question.getByText(`${people.owner.name} (${people.owner.email})`).waitFor()
    await question.getByText(`${people.admin.name} (${people.admin.email})`).waitFor()
    expect(proof.hits).toBe(1)
    await button(page, 'Cancel').click()
    await isInside(page, people.owner)
    expect(await storedToken(page)).not.toBe(token)

    await follow('third')
    await question.getByRole('button', { name: 'Switch account' }).click()
    await isInside(page, people.admin)
    expect(await storedToken(page)).toBe(token)

    const { token: own } = await server.signIn(people.admin.email)
    await page.goto(`${server.url}/?own#token=${own}`)
    await expect.poll(() => storedToken(page)).toBe(own)
  },
)

journey(
  'an outage signs nobody out; a token that ends does so at once, and the draft waits',
  async ({ open, server }) => {
    const outage = server.intercept('GET /auth/me', { status: 503 })
    const page = await open({ as: people.owner })
    await page.getByText('Connecting to Kovra').waitFor()
    outage.release()
    await page.evaluate(() => window.dispatchEvent(new Event('online')))
    await isInside(page, people.owner)

    await openChat(page, conversations.care)
    await composerOn(page).fill('half a thought')
    const headers = { authorization: `Bearer ${await storedToken(page)}` }
    await fetch(`${server.url}/api/auth/logout`, { method: 'POST', headers })
    await page.getByLabel('Work email').waitFor()
    expect(await storedToken(page)).toBeNull()

    await page.keyboard.type(await askForCode(page, server, people.owner.email))
    await isInside(page, people.owner)
    await openChat(page, conversations.care)
    expect(await composerOn(page).textContent()).toBe('half a thought')
  },
)

journey('a sign-out in one window empties the other', async ({ open, server }) => {
  const first = await open({ as: people.owner })
  const second = await first.context().newPage()
  await second.goto(server.url)
  await expect.poll(() => server.socketCount(people.owner.id)).toBe(2)
  await second.getByRole('banner').getByText(people.owner.name).click()
  await button(second, 'Sign out').click()
  await first.getByLabel('Work email').waitFor()
})

journey('the web-only page hands its session to the desktop app', async ({ open }) => {
  const links: string[] = []
  const page = await open({
    as: people.owner,
    path: '/?webonly=1',
    async prepare(page) {
      await page.exposeFunction('handOver', (link: string) => links.push(link))
      await page.addInitScript(
        `navigation.onnavigate = (event) => (event.preventDefault(), handOver(event.destination.url))`,
      )
    },
  })
  await heading(page, 'You’re signed in').waitFor()
  const link = `kovra://auth#token=${await storedToken(page)}&companyId=${companies.songjian}`
  await expect.poll(() => links).toEqual([link])
})

journey(
  'an invitation survives the wrong account, a sign-out and a reload, and joins by itself',
  async ({ open, server }) => {
    const page = await open({ as: people.englishOwner, path: invitationOf(server, invitees.pending) })
    await heading(page, 'Wrong account').waitFor()
    const headers = { authorization: `Bearer ${await storedToken(page)}` }
    await button(page, 'Sign out').click()
    await page.getByText('invited you to').waitFor()
    expect((await fetch(`${server.url}/api/auth/me`, { headers })).status).toBe(401)

    await page.reload()
    await page.keyboard.type(await askForCode(page, server, invitees.pending))
    await heading(page, 'Welcome to 松间陶作').waitFor()
    expect(server.requests.filter((line) => line.endsWith('/accept'))).toHaveLength(1)
    await button(page, 'Enter Kovra').click()
    await page.getByRole('navigation').first().waitFor()
  },
)

journey(
  'who comes to a full company reads whom to ask, and joins by the same link once there is room',
  async ({ open, server }) => {
    const { companies: table } = server.app.db
    const setSeats = (humanSeats: number) =>
      server.write(() => {
        const company = found(table.get(companies.banshan), 'Company')
        table.update(company, { entitlement: company.entitlement && { ...company.entitlement, humanSeats } })
      })
    const owner = await server.signIn(people.thirdOwner.email)
    const invite = () => owner.post<Invitation>(`/companies/${companies.banshan}/invitations`, ANYONE)
    await expect(invite()).rejects.toMatchObject({ code: 'human_seat_limit_reached' })
    setSeats(3)
    const { url } = await invite()
    setSeats(2)

    server.intercept('GET /invitations/:token', { status: 502, times: 1 })
    const page = await open({ as: people.englishOwner, path: pathOf(url) })
    await heading(page, 'Couldn’t load this invitation').waitFor()
    await button(page, 'Try again').click()
    await heading(page, '半山茶室 is full').waitFor()
    await page.getByText(`Ask ${people.thirdOwner.name}`).waitFor()
    expect(await accessibilityFaults(page)).toEqual([])

    setSeats(3)
    await button(page, 'Try again').click()
    await heading(page, 'Welcome to 半山茶室').waitFor()
  },
)

journey('every state that bars the way says why, and a dead invitation lets a visitor on', async ({ open, server }) => {
  const page = await open({ dark: true, path: '/invite/%E0%A4%A' })
  await heading(page, 'Welcome to Kovra').waitFor()
  const states: [path: string, title: string | undefined, isNewLook?: true][] = [
    ['/login/%?e=%', 'Welcome to Kovra'],
    ['/?webonly=1#error=%25zz', 'Sign in to Kovra', true],
    ['/#suspended=1&reason=Late', base['waitlist.suspendedTitle'], true],
    ['/?waitlist=1&email=<b>w</b>', base['waitlist.confirmedTitle']],
    [invitationOf(server, invitees.revoked), base['inviteAccept.revokedTitle']],
    [invitationOf(server, invitees.expired), base['inviteAccept.expiredTitle']],
    [invitationOf(server, invitees.consumed), base['inviteAccept.usedTitle']],
    ['/invite/unknown', base['inviteAccept.linkBrokenTitle'], true],
  ]
  for (const [path, title, isNewLook] of states) {
    await page.goto(server.url + path)
    await heading(page, title).waitFor()
    if (isNewLook) expect(await accessibilityFaults(page), path).toEqual([])
  }
  await button(page, 'Continue to Kovra').click()
  await page.reload()
  await heading(page, 'Welcome to Kovra').waitFor()
})

journey(
  'a member is told so by an invitation, and an operator without a company is shown the console',
  async ({ open, server }) => {
    const member = await open({ as: people.owner, path: invitationOf(server, invitees.link) })
    await heading(member, 'already in 松间陶作').waitFor()
    const operator = await open({ as: people.operator })
    await operator.getByRole('link', { name: 'Open the platform console' }).waitFor()
    expect(await accessibilityFaults(operator)).toEqual([])
  },
)

journey('a person who is removed lands outside at once, and can found a company', async ({ open, server }) => {
  const page = await open({ as: people.member })
  await isInside(page, people.member)
  await expect.poll(() => server.socketCount(people.member.id)).toBe(1)
  const owner = await server.signIn(people.owner.email)
  await owner.delete(`/companies/${companies.songjian}/members/${people.member.id}`)
  await page.getByRole('textbox', { name: base['company.workspaceNamePh'] }).fill('小满工作室')
  await page.keyboard.press('Enter')
  await isInside(page, people.member)
})

journey('a client that is too old sees only the way to update', async ({ open, server }) => {
  const compatibility = { status: 'unsupported', minimum: '2.0.0' }
  server.intercept('GET /kovra/client-policy', {
    body: { compatibility, client: {}, downloadUrl: 'javascript:alert(1)' },
  })
  const page = await open({ as: people.owner })
  await page.getByText(product['client.contactAdmin'] ?? '').waitFor()
  expect(await page.getByRole('navigation').count()).toBe(0)
})

journey('a dedicated computer lends its window to the sign-in, and tells the desktop app', async ({ open }) => {
  const modes: unknown[] = []
  const page = await open({
    async prepare(page) {
      await page.exposeFunction('setMode', (mode: unknown) => modes.push(mode))
      await page.addInitScript(`window.mirvox = {
        isDesktop: true, kovraWindow: { setMode }, computerHelper: { status: async () => ({ purpose: 'host' }) } }`)
    },
  })
  await button(page, product['host.signIn']).click()
  await button(page, 'Back to this computer').click()
  const host = { mode: 'host', canManage: true }
  await expect.poll(() => modes).toEqual([host, { mode: 'signin', canManage: false }, host])
})
