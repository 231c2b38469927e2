// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { holdRequests, signIn } from '../stores/held-server.fixture'
import { askAhead } from '../transport/http'
import { askForLastChat, noteLastChat } from './last-chat'
import { fetchPage } from './message-pages'

const server = holdRequests()
const PAGE = 'GET /conversations/c/messages?limit=80'
const start = () => askAhead(() => [askForLastChat()])

test('the last chat is asked for ahead and once, and again when the socket opened before anybody wanted it', async () => {
  noteLastChat('c')
  start()
  const opened = fetchPage('c')
  await server.answer(PAGE, ['first'])
  expect([await opened, server.waiting()]).toEqual([['first'], []])

  start()
  await server.answer(PAGE, ['old'])
  await server.emit({ type: 'hello' })
  const openedLater = fetchPage('c')
  await server.answer(PAGE, ['new'])
  expect(await openedLater).toEqual(['new'])
})

test('nobody asks for the last chat of another person', async () => {
  noteLastChat('c')
  await signIn('bob')
  start()
  expect(server.waiting()).toEqual([])
})
