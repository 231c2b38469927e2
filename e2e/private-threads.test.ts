import { expect } from 'vitest'
import { conversations, employees, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { journey } from './journey'

const { bookkeeper, writer } = employees
const PAIR = `${bookkeeper.name} ↔ ${writer.name}`

journey('the owner follows a private thread by keyboard, and has nothing to write in', async ({ open, server }) => {
  const page = await open({ as: people.owner })
  const failure = server.intercept(`GET /peek/agent-chats/${conversations.privatePair}/messages`, { status: 500 })
  await page.locator('.kv-titlebar').getByRole('button', { name: people.owner.name }).press('Enter')
  await page.getByRole('button', { name: 'Agent chats' }).press('Enter')
  await page.getByRole('log', { name: '上新当天的分工' }).waitFor()

  server.say(conversations.privatePair, writer.id, '刚说的一句')
  await page.getByRole('button', { name: PAIR }).press('Enter')
  const log = page.getByRole('log', { name: PAIR })
  await log.getByText('刚说的一句').waitFor()
  await log.getByRole('alert').waitFor()
  failure.release()
  await log.getByRole('button', { name: 'Retry' }).press('Enter')
  await log.getByRole('strong').getByText('198').waitFor()
  expect(await log.getByRole('article').count(), 'the tool call is left out').toBe(5)

  const body = `<b>@${writer.id}</b> @nobody #2 https://example.com/a.\n\`\`\`ts\nconst price = 198\n\`\`\``
  server.say(conversations.privatePair, bookkeeper.id, body)
  await log.getByText(`<b>@${writer.name}</b> @nobody #2`).waitFor()
  expect(await log.getByRole('link').getAttribute('href')).toBe('https://example.com/a')
  await log.getByRole('code').getByText('198').waitFor()
  expect(await page.getByRole('main').getByRole('textbox').count()).toBe(0)
  expect(await accessibilityFaults(page)).toEqual([])
})

journey('on the phone only the owner is led there, and a failure is no empty list', async ({ open, server }) => {
  const admin = await open({ as: people.admin, phone: true, locale: 'zh-CN' })
  const entry = { name: '数字员工私聊' }
  await admin.getByRole('button', { name: '我的', exact: true }).tap()
  await admin.getByRole('button', { name: '退出登录' }).waitFor()
  expect(await admin.getByRole('button', entry).count()).toBe(0)
  expect(server.requests.filter((request) => request.includes('/peek/'))).toEqual([])

  const failure = server.intercept('GET /peek/agent-chats', { status: 500 })
  const page = await open({ as: people.owner, phone: true, locale: 'zh-CN', dark: true })
  await page.getByRole('button', { name: '我的', exact: true }).tap()
  await page.getByRole('button', entry).tap()
  await page.getByRole('alert').waitFor()
  failure.release()
  await page.getByRole('button', { name: '重试' }).tap()
  await page.getByRole('button', { name: PAIR }).tap()
  await page.getByRole('log').getByText('哪一件？').waitFor()
  expect(await accessibilityFaults(page)).toEqual([])
  await page.getByRole('button', { name: '返回' }).tap()
  await page.getByRole('button', { name: PAIR }).getByText('是我敲反了').waitFor()

  const joined = JSON.stringify({ kind: 'joined', participantId: writer.id })
  server.say(conversations.privatePair, writer.id, joined, { kind: 'system' })
  await page.getByRole('button', { name: PAIR }).getByText(`${writer.name} 加入了群聊`).waitFor()
})
