import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Invitation, Member } from '@/core/api/company/companies'
import { companies, invitees, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { journey } from './journey'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const switcher = (page: Page) => page.getByTitle('Switch workspace')
const row = (page: Page, text: string) => page.getByRole('dialog').getByRole('listitem').filter({ hasText: text })
const COMPANY = `/companies/${companies.songjian}`

async function choose(page: Page, entry: string | RegExp) {
  await switcher(page).click()
  await button(page, entry).click()
}

journey('a company is made, deleted by its exact name, and another chosen by keyboard', async ({ open, server }) => {
  const page = await open({ as: people.owner })
  const name = '<b>Kiln</b> & Co'
  server.intercept('POST /companies', { status: 503, body: { error: 'Not now' }, times: 1 })
  await choose(page, 'Create new workspace')
  await page.keyboard.type(` ${name} \n`)
  await page.getByText('Not now').waitFor()
  expect(await accessibilityFaults(page)).toEqual([])
  await page.keyboard.press('Enter')
  await switcher(page).getByText(name).waitFor()

  await choose(page, 'Workspace settings')
  await page.getByLabel('to confirm').fill(name.toLowerCase())
  expect(await button(page, 'Delete workspace').isDisabled()).toBe(true)
  await page.getByLabel('to confirm').fill(name)
  const deletion = server.intercept('DELETE /companies/:id', { hold: true, stage: 'before' })
  await button(page, 'Delete workspace').click()
  await deletion.reached
  await page.keyboard.press('Escape')
  expect(await button(page, 'Deleting…').isVisible()).toBe(true)
  deletion.release()
  await switcher(page).getByText('松间陶作').waitFor()

  await switcher(page).press('Enter')
  await page.getByRole('dialog', { name: 'Switch workspace' }).waitFor()
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) await page.keyboard.press(key)
  await switcher(page).getByText('Harbor Lane').click()
  // A mere member there, and the platform sets companies up.
  await expect.poll(() => page.getByRole('dialog').getByRole('button').count()).toBe(3)
})

journey('an owner changes roles and removes; an admin sees it at once, and may do less', async ({ open, server }) => {
  const [owner, admin] = await Promise.all([open({ as: people.owner, dark: true }), open({ as: people.admin })])
  await Promise.all([owner, admin].map((page) => choose(page, 'Workspace settings')))
  await button(admin, `Remove: ${people.member.name}`).waitFor()
  expect(await admin.getByRole('dialog').getByRole('combobox').count()).toBe(0)
  expect(await admin.getByLabel('to confirm').count()).toBe(0)

  const role = row(owner, people.member.email).getByRole('combobox')
  async function promote() {
    await role.click()
    await owner.getByRole('option', { name: 'Admin' }).click()
  }
  server.intercept(`PATCH ${COMPANY}/members/:id`, { status: 503, body: { error: 'Not now' }, times: 1 })
  await promote()
  await owner.getByText('Not now').waitFor()
  expect(await role.textContent()).toBe('Member')
  await (await server.signIn(people.owner.email)).patch(`${COMPANY}/members/${people.kilnMaster.id}`, { role: 'admin' })
  await owner.getByText('Not now').waitFor({ state: 'detached' })
  await promote()
  await button(admin, `Remove: ${people.member.name}`).waitFor({ state: 'detached' })

  await button(owner, `Remove: ${people.designer.name}`).click()
  await button(owner, 'Remove').click()
  await Promise.all([owner, admin].map((page) => row(page, people.designer.email).waitFor({ state: 'detached' })))
  const members = await (await server.signIn(people.owner.email)).get<Member[]>(`${COMPANY}/members`)
  expect(members.find(({ id }) => id === people.member.id)?.role).toBe('admin')
  expect(await accessibilityFaults(owner)).toEqual([])
})

journey('an admin invites from a phone; a refused reissue leaves the old one revoked', async ({ open, server }) => {
  const context = { permissions: ['clipboard-read', 'clipboard-write'] }
  const page = await open({ as: people.admin, phone: true, context })
  const guest = 'new@guest.example'
  await button(page, 'Me').tap()
  await choose(page, /^Invite people to/)
  await row(page, invitees.pendingAdmin).waitFor()
  expect(await row(page, invitees.pendingAdmin).getByRole('button').count()).toBe(0)
  expect(await page.getByRole('toolbar', { name: 'Role' }).textContent()).toBe('Member')

  await button(page, 'By email').tap()
  await page.keyboard.type('new@guest\n')
  await page.getByText('invalid email').waitFor()
  await page.keyboard.type('.example\n')
  await page.getByText('Invite sent').waitFor()
  const address = page.getByRole('textbox', { name: 'Invite link' })
  const first = await address.inputValue()
  expect(server.outbox().find(({ to }) => to === guest)?.link).toBe(first)
  expect(await accessibilityFaults(page)).toEqual([])

  await row(page, guest).getByRole('button', { name: 'Regenerate' }).tap()
  await page.getByText('Show 4 past invitations').waitFor()
  expect(await address.inputValue()).not.toBe(first)
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(await address.inputValue())

  server.intercept(`POST ${COMPANY}/invitations`, { status: 503, body: { error: 'Not now' }, times: 1 })
  await row(page, guest).getByRole('button', { name: 'Regenerate' }).tap()
  await page.getByText('Not now').waitFor()
  await page.getByText('Show 5 past invitations').waitFor()

  await row(page, 'Shareable link').getByRole('button', { name: 'Revoke' }).tap()
  await page.getByText('Show 6 past invitations').waitFor()
  await button(page, 'Invite link').tap()
  await button(page, 'Create invite link').tap()
  await page.getByText('can join as a member').waitFor()
  const all = await (await server.signIn(people.owner.email)).get<Invitation[]>(`${COMPANY}/invitations`)
  expect(all.filter(({ email, status }) => !email && status === 'active')).toMatchObject([{ role: 'member' }])
})
