import { setTimeout as sleep } from 'node:timers/promises'
import { expect } from 'vitest'
import type { ApiMessage } from '@/core/api/chat/messages'
import { conversations, employees, people, type TestServer } from '../server/testing'
import { atRest, composerOn, messagesOn, openChat, pixelsBelow, readThrough, watchForJumps, write } from './chat'
import { journey } from './journey'

const { owner, admin } = people
const room = conversations.empty

async function storedTexts(server: TestServer, conversationId: string) {
  const { get } = await server.signIn(owner.email)
  return (await get<ApiMessage[]>(`/conversations/${conversationId}/messages?limit=200`)).map(({ body }) => body)
}

journey(
  'a person writes to an employee, watches the answer being written, and hears of it once',
  async ({ open, server }) => {
    const page = await open({ as: owner })
    const list = await openChat(page, conversations.withSteward)
    const told = await page.locator('[data-announcer]').evaluateHandle((region) => {
      const texts: string[] = []
      new MutationObserver(() => texts.push(region.textContent)).observe(region, {
        childList: true,
        subtree: true,
        characterData: true,
      })
      return texts
    })
    const stored = server.interceptEvents('message.new', { hold: true })
    const ending = server.interceptEvents('message.delta', {
      hold: true,
      when: (event) => 'done' in event && event.done === true,
    })

    await write(page, 'What is planned for today?')
    const answer = list.getByRole('article').last()
    await answer.locator('[aria-busy="true"]').first().waitFor()
    const row = await answer.elementHandle()
    await ending.reached
    expect(await told.jsonValue()).toEqual([])

    stored.release()
    ending.release()
    await expect.poll(() => answer.locator('[aria-busy="true"]').count()).toBe(0)
    expect(await row?.evaluate((element) => element.isConnected)).toBe(true)
    await expect.poll(() => told.jsonValue()).toEqual([expect.stringContaining(`${employees.steward.name}: `)])
    await expect.poll(() => pixelsBelow(list)).toBe(0)
  },
)

journey(
  'two people see each other at once, and a message keeps its row when it takes its id',
  async ({ open, server }) => {
    const [mine, theirs] = await Promise.all([open({ as: owner }), open({ as: admin })])
    await Promise.all([openChat(mine, room), openChat(theirs, room)])
    const sending = server.intercept('POST /conversations/:id/messages', { hold: true, stage: 'before' })

    await write(mine, 'The kiln is open')
    const copy = await messagesOn(mine).locator('[id^="m-temp-"]').elementHandle()
    sending.release()
    await messagesOn(theirs).getByText('The kiln is open').waitFor()
    await expect.poll(() => copy?.evaluate((row) => row.isConnected && !row.id.includes('temp'))).toBe(true)

    await composerOn(theirs).pressSequentially('Seen')
    await mine.locator('.kv-typing', { hasText: admin.name }).waitFor()
    await theirs.keyboard.press('Enter')
    await messagesOn(mine).getByText('Seen').waitFor()
  },
)

journey('200 messages missed on a cut socket come back without a gap or a jump', async ({ open, server }) => {
  const numbered = (from: number) => (index: number) => ({ body: `Line ${from + index}` })
  server.fill(room, 40, numbered(0))
  const page = await open({ as: owner })
  const list = await openChat(page, room)
  await list.getByText('Line 39').hover()
  await page.mouse.wheel(0, -900)
  await page.getByRole('button', { name: 'Scroll to latest message' }).waitFor()
  await atRest(list)
  const strayed = await watchForJumps(list)

  server.fill(room, 200, numbered(40))
  server.cutSockets(owner.id)
  await expect.poll(() => pixelsBelow(list)).toBeGreaterThan(200 * 50)
  expect(await strayed()).toBe(0)
  expect(await readThrough(list)).toEqual(Array.from({ length: 240 }, (_, index) => `Line ${index}`))
})

journey('a restart of the server and a reload lose nothing', async ({ open, server }) => {
  const page = await open({ as: owner })
  const list = await openChat(page, room)
  await write(page, 'Before')
  await expect.poll(() => storedTexts(server, room)).toEqual(['Before'])

  await server.restart(async () => {
    await write(page, 'During')
    await list.getByText('Delivery not confirmed').waitFor()
    await page.keyboard.insertText('Half a thought')
  })
  await expect.poll(() => storedTexts(server, room), { timeout: 30_000 }).toEqual(['Before', 'During'])
  await page.reload()
  await openChat(page, room)
  expect(await readThrough(list)).toEqual(['Before', 'During'])
  expect(await composerOn(page).textContent()).toBe('Half a thought')
})

journey('two people and an employee on a bad connection end with the same conversation', async ({ open, server }) => {
  let seed = 7
  const random = () => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed / 2_147_483_647
  }
  const group = conversations.care
  const pages = await Promise.all([open({ as: owner }), open({ as: admin })])
  await Promise.all(pages.map((page) => openChat(page, group)))
  const messages = '/conversations/:id/messages'
  const mishaps = [
    () => server.intercept(`POST ${messages}`, { times: 1, drop: 'after' }),
    () => server.intercept(`POST ${messages}`, { times: 1, drop: 'before' }),
    () => server.intercept(`POST ${messages}`, { times: 1, repeat: true }),
    () => server.intercept(messages, { times: 2, delay: random() * 400 }),
    () => server.intercept(`GET ${messages}`, { times: 1, status: 502 }),
    () => server.interceptEvents('message.new', { times: 1, drop: true }),
    () => server.interceptEvents('message.new', { times: 2, delay: random() * 300, repeat: true }),
    () => void server.cutSockets(random() < 0.5 ? owner.id : admin.id),
  ]
  const written: string[][] = [[], []]
  const standing = []
  const answers = []
  for (let turn = 0; turn < 40; turn++) {
    standing.push(mishaps[Math.floor(random() * mishaps.length)]?.())
    const who = Math.round(random())
    written[who]?.push(`Turn ${turn} of ${who}`)
    for (const page of pages.slice(who, who + 1)) await write(page, `Turn ${turn} of ${who}`)
    if (turn % 10 === 0)
      answers.push(server.stream(group, employees.care.id, `Answer ${turn}, bit by bit`, { pieces: 12 }))
    // The pace of the talk, not a wait for anything.
    await sleep(random() * 80)
  }
  await Promise.all(answers)
  for (const mishap of standing) mishap?.release()
  server.cutSockets()

  const ours = (texts: string[]) => texts.filter((text) => /^(Turn|Answer) \d/.test(text))
  await expect.poll(async () => ours(await storedTexts(server, group)), { timeout: 40_000 }).toHaveLength(44)
  const stored = ours(await storedTexts(server, group))
  for (const [who, page] of pages.entries()) {
    expect(stored.filter((text) => text.endsWith(` of ${who}`))).toEqual(written[who])
    await expect.poll(async () => ours(await readThrough(messagesOn(page))), { timeout: 30_000 }).toEqual(stored)
    expect(await messagesOn(page).getByRole('alert').count()).toBe(0)
  }
})
