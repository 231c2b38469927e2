// Several tabs of one browser. The rules are those at the top of src/core/chat/delivery.ts.
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { ApiMessage } from '@/core/api/chat/messages'
import { conversations, people, type TestServer } from '../server/testing'
import { composerOn, messagesOn, openChat, write } from './chat'
import type { Product } from './harness'
import { journey } from './journey'

const CHAT = conversations.empty
const SEND = 'POST /conversations/:id/messages'

async function openFirstTab(open: Product['open']): Promise<Page> {
  const page = await open({ as: people.owner })
  await openChat(page, CHAT)
  return page
}

async function openTabBeside(first: Page): Promise<Page> {
  const page = await first.context().newPage()
  await page.goto(first.url())
  await openChat(page, CHAT)
  return page
}

async function storedBodies(server: TestServer): Promise<string[]> {
  const reader = await server.signIn(people.owner.email)
  return (await reader.get<ApiMessage[]>(`/conversations/${CHAT}/messages`)).map(({ body }) => body)
}

const rowOf = (page: Page, text: string) => messagesOn(page).getByRole('article').filter({ hasText: text })
const onDevice = (page: Page) => page.evaluate(() => Object.values(localStorage).join())

journey(
  'rules 3, 5, 9: what two tabs wrote at once and in vain arrives whole and in order',
  async ({ open, server }) => {
    const first = await openFirstTab(open)
    const tabs = [first, await openTabBeside(first)]
    const outage = server.intercept(SEND, { status: 503 })
    const textsOf = (tab: number) => Array.from({ length: 25 }, (_, index) => `Tab ${tab}, number ${index}`)
    await Promise.all(
      tabs.map(async (page, tab) => {
        for (const text of textsOf(tab)) await write(page, text)
      }),
    )
    const third = await openTabBeside(first)
    for (const page of tabs) await page.close()
    outage.release()
    await write(third, 'Newer')

    await expect.poll(() => storedBodies(server), { timeout: 30_000 }).toContain('Newer')
    const stored = await storedBodies(server)
    for (const tab of [0, 1]) expect(stored.filter((body) => body.startsWith(`Tab ${tab}`))).toEqual(textsOf(tab))
    expect(stored.slice(50)).toEqual(['Newer'])
  },
)

journey("rule 9: a tab takes over a closed one's messages, except the dismissed", async ({ open, server }) => {
  const first = await openFirstTab(open)
  const second = await openTabBeside(first)
  const outage = server.intercept(SEND, { status: 503 })
  for (const text of ['Regretted', 'Left behind']) await write(first, text)
  await rowOf(second, 'Left behind').waitFor()
  await rowOf(first, 'Regretted').getByRole('button', { name: 'Dismiss' }).click()
  await rowOf(second, 'Regretted').waitFor({ state: 'detached' })
  await first.close()
  outage.release()
  server.cutSockets()
  await expect.poll(() => storedBodies(server), { timeout: 30_000 }).toEqual(['Left behind'])
})

journey('rule 11: a sent draft leaves the other tab, and a different one stays', async ({ open }) => {
  const first = await openFirstTab(open)
  const storedDraft = (page: Page) => page.evaluate(() => localStorage.getItem('mirvox.composerDrafts') ?? '')
  await composerOn(first).fill('Shared')
  await expect.poll(() => storedDraft(first)).toContain('Shared')
  const second = await openTabBeside(first)
  await composerOn(second).getByText('Shared').waitFor()
  await composerOn(second).press('Enter')
  await expect.poll(() => composerOn(first).textContent()).toBe('')

  await composerOn(first).fill('Mine')
  await expect.poll(() => storedDraft(second)).toContain('Mine')
  await write(second, 'Quick')
  await composerOn(second).fill('Slow')
  await expect.poll(() => storedDraft(first)).toContain('Slow')
  await composerOn(second).press('Enter')
  await expect.poll(() => storedDraft(second)).toContain('Mine')
  expect(await composerOn(first).textContent()).toBe('Mine')

  // Under automation every page has the focus.
  await second.evaluate(() => Object.assign(document, { hasFocus: () => false }))
  await composerOn(first).fill('Mine, and more')
  await composerOn(second).getByText('Mine, and more').waitFor()
})

journey('rule 5: while the device has no room for a message, leaving the page asks first', async ({ open, server }) => {
  const page = await openFirstTab(open)
  await page.evaluate(() => {
    for (let size = 2 ** 23, index = 0; size >= 1; index++) {
      try {
        localStorage.setItem(`ballast ${index}`, 'x'.repeat(size))
      } catch {
        size /= 2
      }
    }
  })
  const outage = server.intercept(SEND, { status: 503 })
  await write(page, 'Not kept')
  await rowOf(page, 'Not kept').getByRole('alert').waitFor()
  expect(await onDevice(page)).not.toContain('Not kept')
  const [prompt] = await Promise.all([page.waitForEvent('dialog'), page.close({ runBeforeUnload: true })])
  expect(prompt.type()).toBe('beforeunload')
  await prompt.dismiss()

  outage.release()
  await write(page, 'Later')
  await expect.poll(() => storedBodies(server)).toEqual(['Not kept', 'Later'])
  const asks = () => page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })))
  await expect.poll(asks).toBe(false)
})
