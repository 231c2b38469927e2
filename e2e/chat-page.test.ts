import { expect } from 'vitest'
import { conversations, employees, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { messagesOn, openChat } from './chat'
import { journey } from './journey'

const { owner, admin } = people
const room = conversations.empty

journey('a thread shows each reply once, with its reactions', async ({ open, server }) => {
  const root = server.say(room, admin.id, 'Which glaze?')
  const reply = server.say(room, admin.id, 'Celadon', { quotedMessageId: root.id })
  const page = await open({ as: owner })
  const list = await openChat(page, room)
  await list.getByRole('button', { name: '1 reply' }).click()
  const thread = page.getByRole('complementary', { name: 'Thread' })
  const replies = thread.getByRole('article')

  const sending = server.intercept('POST /conversations/:id/messages', { hold: true })
  await thread.locator('.rich-input').fill('Ash, I think')
  await page.keyboard.press('Enter')
  await sending.reached
  await thread.getByText('Ash, I think').waitFor()
  expect(await replies.count()).toBe(3)
  sending.release()
  await list.getByRole('button', { name: '2 replies' }).waitFor()

  await (await server.signIn(owner.email)).post(`/messages/${reply.id}/reactions`, { emoji: '🔥' })
  await replies.filter({ hasText: 'Celadon' }).getByRole('button', { pressed: true }).waitFor()
  expect(await replies.count()).toBe(3)
  expect(await accessibilityFaults(page)).toEqual([])

  await thread.getByRole('button', { name: 'Close thread' }).click()
  expect(await page.locator('.kv-chat-side').count()).toBe(0)
})

journey('the header edits at once, takes back what is refused, and spares a newer topic', async ({ open, server }) => {
  const page = await open({ as: owner })
  await openChat(page, room)
  const head = page.locator('.kv-chat-head')
  const colleague = await server.signIn(admin.email)

  await head.getByRole('button', { name: '+ topic' }).click()
  await colleague.post(`/conversations/${room}/topic`, { topic: '<b>Theirs</b>' })
  await head.getByRole('textbox').blur()
  await head.getByRole('button', { name: '<b>Theirs</b>' }).click()
  await head.getByRole('textbox').fill('Never mind')
  await page.keyboard.press('Escape')
  await head.getByRole('button', { name: '<b>Theirs</b>' }).click()
  await head.getByRole('textbox').fill(' ')
  await page.keyboard.press('Enter')
  await head.getByRole('button', { name: '+ topic' }).waitFor()
  await expect.poll(() => server.requests.filter((line) => line.endsWith('/topic')).length).toBe(2)

  const title = await head.getByRole('heading').textContent()
  const refusal = server.intercept(/POST .*\/(title|pin)/, { hold: true, status: 500 })
  await head.getByTitle('Click to rename group').click()
  await head.getByRole('textbox').fill('Renamed')
  await head.getByRole('button', { name: 'Pin to top' }).click()
  await head.getByRole('heading', { name: 'Renamed' }).waitFor()
  await head.getByRole('button', { name: 'Unpin from top' }).waitFor()
  refusal.release()
  await expect.poll(() => head.getByRole('heading').textContent()).toBe(title)
  await head.getByRole('button', { name: 'Pin to top' }).waitFor()
})

journey('in a small window a panel takes the room of the list, not of the messages', async ({ open }) => {
  const page = await open({ as: owner, context: { viewport: { width: 1024, height: 720 } } })
  const list = await openChat(page, conversations.launch)
  await page.getByRole('button', { name: 'Project panel', exact: true }).click()
  await page.getByRole('complementary', { name: 'Project panel' }).waitFor()
  expect((await list.boundingBox())?.width).toBeGreaterThan(360)
  await page.getByRole('button', { name: 'Chats', expanded: false }).click()
  await page.locator(`[data-stop="${conversations.withWriter}"]`).click()
  await page.locator('.kv-chat-head').getByRole('heading', { name: employees.writer.name }).waitFor()
})

journey('under a thread messages stay unread, and Reply and Ctrl+K lead past it', async ({ open, server }) => {
  const root = server.say(room, admin.id, 'Which glaze?')
  server.say(room, admin.id, 'Celadon', { quotedMessageId: root.id })
  const page = await open({ as: owner, context: { viewport: { width: 820, height: 720 } } })
  const list = await openChat(page, room)
  const thread = page.getByRole('complementary', { name: 'Thread' })
  const unread = () =>
    page
      .getByRole('navigation')
      .getByRole('button', { name: /^Chats/ })
      .textContent()
  const others = await unread()

  await list.getByRole('button', { name: '1 reply' }).click()
  await thread.waitFor()
  server.say(room, admin.id, 'Unseen')
  await expect.poll(unread).not.toBe(others)
  await thread.getByText('Celadon').hover()
  await thread.getByRole('button', { name: /^Reply/ }).click()
  await thread.waitFor({ state: 'detached' })
  await page.getByText('Replying to').waitFor()
  await expect.poll(unread).toBe(others)

  await list.getByRole('button', { name: '1 reply' }).click()
  await thread.waitFor()
  for (const name of ['秋季选题', employees.writer.name]) {
    await page.keyboard.press('Control+k')
    await page.keyboard.insertText(name)
    await page.getByRole('option', { name, selected: true }).waitFor()
    await page.keyboard.press('Enter')
    await page.locator('.kv-chat-head').getByRole('heading', { name }).waitFor()
    expect(await page.getByRole('combobox', { name: /^Find a conversation/ }).count()).toBe(0)
  }
})

journey("a member's profile takes the project's place for a while, and leads to a direct chat", async ({ open }) => {
  const page = await open({ as: owner, dark: true })
  await openChat(page, conversations.launch)
  await page.getByRole('button', { name: 'Project panel', exact: true }).click()
  const project = page.locator('.kv-chat-side').getByRole('tablist')
  await project.waitFor()

  async function openProfile() {
    await page.getByRole('button', { name: 'Show members' }).click()
    const members = page.getByRole('dialog', { name: 'Conversation members' })
    await members.locator('.kv-member', { hasText: employees.writer.name }).click()
    await profile.waitFor()
  }
  const profile = page.getByRole('complementary', { name: employees.writer.name })
  await openProfile()
  expect(await project.count()).toBe(0)
  expect(await accessibilityFaults(page)).toEqual([])
  await profile.getByRole('button', { name: 'Close profile' }).click()
  await project.waitFor()

  await openProfile()
  await profile.getByRole('button', { name: 'DM' }).click()
  await page.locator('.kv-chat-head').getByRole('heading', { name: employees.writer.name }).waitFor()
  await messagesOn(page).getByRole('article').first().waitFor()
  expect(await page.locator('.kv-chat-side').count()).toBe(0)
})
