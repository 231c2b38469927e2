import { expect, test } from 'vitest'
import { holdRequests, signIn, switchCompany } from './held-server.fixture'
import { usePrefs } from './prefs'
import { useStatusToast } from './status-toast'

const server = holdRequests()
const { load, setPref, setAutonomy } = usePrefs.getState()
const shown = () => usePrefs.getState().prefs
const SAVE = 'PUT /me/preferences'

async function answerLoad(prefs: object, status?: number) {
  await server.answer('GET /agents/autonomy', [{ agentId: 'ivy', threshold: 0.2 }])
  await server.answer('GET /me/preferences', prefs, status)
}

test('1: a switch tapped before the load shows at once and is saved merged', async () => {
  void load()
  void setPref('notify.push', false)
  expect(shown()).toEqual({ 'notify.push': false })
  await answerLoad({ 'notify.push': true, other: 1 })
  expect((await server.take(SAVE)).body).toEqual({ 'notify.push': false, other: 1 })
  expect(shown()).toEqual({ 'notify.push': false, other: 1 })
})

test('1, 3: while the stored map cannot be read, nothing is saved', async () => {
  void setPref('notify.push', false)
  await answerLoad({}, 500)
  expect(server.waiting()).toEqual([])
  expect(shown()).toEqual({})
  expect(useStatusToast.getState().text).toBeTruthy()
})

test('2, 3: a failed save takes back its own change only', async () => {
  void load()
  await answerLoad({ a: 1 })
  void setPref('a', 2)
  void setPref('b', 3)
  void setAutonomy('ivy', 0.9)
  await server.answer(SAVE, {}, 500)
  expect(shown()).toEqual({ a: 1, b: 3 })
  const second = await server.take(SAVE)
  expect(second.body).toEqual({ a: 1, b: 3 })
  await second.answer({})
  await server.answer('PUT /agents/ivy/autonomy', {}, 500)
  expect(usePrefs.getState()).toMatchObject({ prefs: { a: 1, b: 3 }, autonomy: { ivy: { threshold: 0.2 } } })
})

test('preferences follow the person to another company, and never reach the next person', async () => {
  void load()
  await answerLoad({ a: 1 })
  void setPref('b', 2)
  void setPref('c', 3)
  const first = await server.take(SAVE)
  await switchCompany()
  expect(shown()).toEqual({ a: 1, b: 2, c: 3 })

  await signIn('bob')
  await first.answer({})
  expect(shown()).toEqual({})
  expect(server.waiting()).toEqual([])
})

test('a load that met an outage is made up for when the server is back', async () => {
  void load()
  await answerLoad({}, 500)
  await server.emit({ type: 'hello' })
  await answerLoad({ a: 1 })
  expect(shown()).toEqual({ a: 1 })
  await server.emit({ type: 'hello' })
  expect(server.waiting()).toEqual([])
})
