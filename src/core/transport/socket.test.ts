// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useSession } from '../session/session'
import { onEvent } from './events'
import { useConnection, ws } from './socket'

let sockets: FakeSocket[]
let ticketTimes: number[]
let serverUp: boolean

class FakeSocket {
  static OPEN = 1
  readyState = 1
  onopen?: () => void
  onclose?: () => void
  onmessage?: (event: { data: string }) => void
  constructor(readonly url: string) {
    sockets.push(this)
    queueMicrotask(() => this.onopen?.())
  }
  close() {
    this.readyState = 3
    queueMicrotask(() => this.onclose?.())
  }
}

const openTickets = () => sockets.filter((each) => each.readyState === 1).map(({ url }) => url.split('t=')[1])
const signIn = (token: string) => useSession.getState().setSession(token, { id: token, email: '', name: '' }, 'A')
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

beforeEach(() => {
  sockets = []
  ticketTimes = []
  serverUp = true
  vi.useFakeTimers({ now: 0 })
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.stubGlobal('fetch', async (_: string, { headers }: { headers: { authorization: string } }) => {
    ticketTimes.push(Date.now())
    return { ok: serverUp, json: async () => ({ ticket: headers.authorization.slice('Bearer '.length) }) }
  })
})

afterEach(() => {
  useSession.getState().clear()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('rule 1: one socket, however often it is asked for', async () => {
  signIn('ada')
  await Promise.all([ws.connect(), ws.connect(), ws.connect()])
  await ws.connect()
  expect(ticketTimes).toHaveLength(1)
  await ws.reconnect()
  await pass(60_000)
  expect([ticketTimes.length, openTickets()]).toEqual([2, ['ada']])
})

test('rule 2: a ticket still on its way opens nothing for a session that has ended', async () => {
  signIn('ada')
  signIn('bob')
  await pass(0)
  expect(openTickets()).toEqual(['bob'])
  void ws.reconnect()
  useSession.getState().clear()
  await pass(60_000)
  expect(openTickets()).toEqual([])
})

test('rule 3: waits double up to 8 s, and start anew once a socket has opened', async () => {
  serverUp = false
  signIn('ada')
  await pass(23_000)
  expect(useConnection.getState().lost).toBe(true)
  serverUp = true
  await pass(1000)
  sockets[0]?.close()
  await pass(1000)
  expect(ticketTimes).toEqual([0, 500, 1500, 3500, 7500, 15_500, 23_500, 24_500])
  expect(useConnection.getState().lost).toBe(false)
})

test('rule 3: a socket whose network goes away is lost at once, though nothing has closed it', async () => {
  signIn('ada')
  await pass(0)
  serverUp = false
  dispatchEvent(new Event('offline'))
  await pass(0)
  expect([useConnection.getState().lost, openTickets()]).toEqual([true, []])
})

test("rule 4: a faulty listener or frame stops nothing; other companies' events reach no store", async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const heard: string[] = []
  onTestFinished(ws.on(() => JSON.parse('')))
  onTestFinished(
    onEvent(['doc.changed', 'workspace.membership'], (event) => heard.push(`${event.type} ${event.companyId}`)),
  )
  signIn('ada')
  await pass(0)
  const frames = [
    ['doc.changed', 'B'],
    ['doc.changed', 'A'],
    ['workspace.membership', 'B'],
  ]
  for (const data of ['{', 'null', ...frames.map(([type, companyId]) => JSON.stringify({ type, companyId }))]) {
    sockets[0]?.onmessage?.({ data })
  }
  expect(heard).toEqual(['doc.changed A', 'workspace.membership B'])
})
