// Real sessions against the real server. Numbers name the rules of `src/documents/sync/session.ts`.
import { expect, onTestFinished, vi } from 'vitest'
import { WebSocket } from 'ws'
import { encodeAwarenessUpdate } from 'y-protocols/awareness'
import * as Y from 'yjs'
import type { RealtimeEvent } from '@/core/api/events'
import { toBase64 } from '@/core/rules/bytes'
import { TEXT_FRAGMENT } from '@/core/rules/knowledge/documents'
import { createSignal } from '@/core/signal'
import { ContentRefusal, DocumentSyncSession, type SessionOptions, type SyncSocket } from '@/documents/sync/session'
import { loadDoc } from '../../server/documents/rooms'
import { textOf } from '../../server/documents/text'
import { documents, type SignedIn, type TestServer } from '../../server/testing'
import { test } from '../../server/testing/fixture'

const until = (check: () => unknown) => vi.waitFor(check, { timeout: 15_000, interval: 10 })

async function openWindow(
  server: TestServer,
  person: SignedIn,
  documentId: string,
  onSyncState?: SessionOptions['onSyncState'],
) {
  const events = createSignal<RealtimeEvent>('test')
  const errors: string[] = []
  let line: WebSocket | undefined
  let swallows = false
  const socket: SyncSocket = {
    on: events.on,
    isOpen: () => line?.readyState === WebSocket.OPEN,
    send(frame) {
      if (socket.isOpen() && !swallows) line?.send(JSON.stringify(frame))
      return socket.isOpen()
    },
    async connect() {
      line?.terminate()
      const { ticket } = await person.post<{ ticket: string }>('/auth/ws-ticket')
      const opened = new WebSocket(`${server.url.replace('http', 'ws')}/ws?t=${ticket}`)
      line = opened
      swallows = false
      opened.on('error', () => {}).on('message', (data) => line === opened && events.emit(JSON.parse(String(data))))
    },
  }
  events.on((event) => event.type === 'doc.error' && errors.push(event.error))
  const user = { id: person.userId, name: person.userId, color: '' }
  const session = new DocumentSyncSession({ documentId, user, onSyncState }, socket)
  onTestFinished(() => {
    session.destroy()
    line?.terminate()
  })
  await session.synced
  return {
    session,
    socket,
    errors,
    text: session.doc.getText('content'),
    others: () =>
      [...session.awareness.getStates()].flatMap(([id, state]) => (id === session.doc.clientID ? [] : state.user.id)),
    cut: () => line?.terminate(),
    /** The line looks open, but nothing arrives. */
    swallow: () => {
      swallows = true
    },
  }
}

const stored = (server: TestServer, id: string) => loadDoc(server.app, id).getText('content').toString()

test('1: three writers with random edits, cuts and a restart end with the same text and lose nothing', async ({
  server,
  owner,
  admin,
  member,
}) => {
  let seed = 7
  function random(below: number) {
    seed = (seed * 48_271) % 2_147_483_647
    return seed % below
  }
  const windows = await Promise.all([owner, admin, member].map((person) => openWindow(server, person, documents.empty)))
  const expected = new Set<string>()
  for (let step = 0; step < 1500; step++) {
    const writer = windows[random(3)] as (typeof windows)[number]
    const dice = random(100)
    if (step === 1200) await server.restart()
    else if (dice === 0) writer.cut()
    else if (dice === 1) writer.swallow()
    else if (dice < 10) await writer.socket.connect()
    else if (dice < 30 && writer.text.length > 0) {
      const at = random(writer.text.length)
      expected.delete(writer.text.toString().charAt(at))
      writer.text.delete(at, 1)
    } else {
      const letter = String.fromCharCode(0x4e00 + step)
      expected.add(letter)
      writer.text.insert(random(writer.text.length + 1), letter)
    }
  }
  await Promise.all(windows.map(({ socket }) => socket.connect()))
  await until(() => {
    const kept = stored(server, documents.empty)
    expect([...kept].sort()).toEqual([...expected].sort())
    expect(windows.map(({ text }) => text.toString())).toEqual([kept, kept, kept])
  })
})

test('2, 5: a session that is left offline delivers a long paste and then ends; an oversized one is reported', async ({
  server,
  owner,
}) => {
  const { session, socket, text, cut } = await openWindow(server, owner, documents.empty)
  cut()
  text.insert(0, '窑'.repeat(200_000))
  expect(session.hasUnsentChanges).toBe(true)
  const settled = new Promise<void>((resolve) => session.leave(resolve))
  await socket.connect()
  await settled
  expect(stored(server, documents.empty)).toHaveLength(200_000)

  const onSyncState = vi.fn()
  const next = await openWindow(server, owner, documents.empty, onSyncState)
  next.text.insert(0, '窑'.repeat(300_000))
  expect(onSyncState).toHaveBeenLastCalledWith(new Error('document replay exceeds the sync frame limit'))
  expect(next.session.hasUnsentChanges).toBe(true)
})

test('3, 4: presence returns with the socket, and nobody can remove or forge another’s', async ({
  server,
  owner,
  admin,
  member,
}) => {
  const [one, two, watcher] = await Promise.all(
    [owner, admin, member].map((person) => openWindow(server, person, documents.plain)),
  )
  if (!one || !two || !watcher) throw new Error('Three windows were opened')
  await until(() => expect([watcher.others().length, two.others().length]).toEqual([2, 2]))
  one.cut()
  await until(() => expect(watcher.others()).toEqual([admin.userId]))
  await one.socket.connect()
  await until(() => expect([watcher.others().length, two.others().length]).toEqual([2, 2]))

  const gone = encodeAwarenessUpdate(two.session.awareness, [one.session.doc.clientID], new Map())
  two.socket.send({ type: 'doc.awareness', documentId: documents.plain, updateB64: toBase64(gone) })
  two.session.awareness.setLocalState({ user: { id: 'gu' } })
  two.text.insert(0, 'after')
  await until(() => expect(watcher.text.toString()).toBe('after'))
  expect(watcher.others().sort()).toEqual([owner.userId, admin.userId].sort())
})

test('6: a reconnect during an IME composition waits for its end with what others wrote', async ({
  server,
  owner,
  admin,
}) => {
  const [one, two] = [
    await openWindow(server, owner, documents.plain),
    await openWindow(server, admin, documents.plain),
  ]
  one.session.setComposing(true)
  one.cut()
  two.text.insert(0, 'theirs')
  await until(() => expect(stored(server, documents.plain)).toBe('theirs'))
  const answered = new Promise((resolve) => one.socket.on((event) => event.type === 'doc.sync' && resolve(event)))
  await one.socket.connect()
  await answered
  expect(one.text.toString()).toBe('')
  one.session.setComposing(false)
  expect(one.text.toString()).toBe('theirs')
})

test('a reader is refused only a real change, a broken frame costs nothing, and a stranger sees nothing', async ({
  server,
  owner,
  member,
  stranger,
}) => {
  const documentId = documents.published
  const editor = await openWindow(server, owner, documentId)
  editor.socket.send({ type: 'doc.update', documentId, updateB64: 'bm9uc2Vuc2U=' })
  editor.text.insert(0, 'abc')
  editor.text.delete(0, 1)
  await until(() => expect([stored(server, documentId), editor.errors]).toEqual(['bc', ['bad_update']]))

  const reader = await openWindow(server, member, documentId)
  await until(() => expect(editor.others()).toEqual([member.userId]))
  reader.session.awareness.setLocalStateField('mark', true)
  await until(() => expect(editor.session.awareness.getStates().get(reader.session.doc.clientID)?.mark).toBe(true))
  reader.text.delete(0, 1)
  reader.socket.send({ type: 'doc.update', documentId, updateB64: 'AQ==' })
  await until(() => expect(reader.errors).toEqual(['read_only', 'bad_update']))
  expect(stored(server, documentId)).toBe('bc')

  const outsider = await stranger.listen()
  outsider.socket.send(JSON.stringify({ type: 'doc.subscribe', documentId }))
  expect(await outsider.heard('doc.error')).toMatchObject([{ error: 'not_found' }])
  expect(await outsider.heard('doc.sync')).toEqual([])
})

test('whoever writes what no editor could show is told, and the others write on', async ({ server, owner, member }) => {
  const onSyncState = vi.fn()
  const one = await openWindow(server, owner, documents.plain, onSyncState)
  const two = await openWindow(server, member, documents.plain)
  one.session.doc.getXmlFragment(TEXT_FRAGMENT).push([new Y.XmlElement('glow')])
  one.text.insert(0, 'lost')
  await until(() => expect(one.errors.slice(0, 3)).toEqual(['unknown_content', 'bad_update', 'unknown_content']))
  expect(onSyncState).toHaveBeenLastCalledWith(expect.any(ContentRefusal))
  two.text.insert(0, 'kept')
  await until(() => expect(stored(server, documents.plain)).toBe('kept'))
  expect(one.errors).toHaveLength(3)
})

test('ten windows that open while an employee types miss none of its letters', async ({ server, owner }) => {
  const id = documents.awaitingEmployee
  const windows = []
  for (let count = 0; count < 10; count++) windows.push(await openWindow(server, owner, id))
  const document = server.app.db.documents.get(id)
  await until(() => expect(document && textOf(server.app, document)).toMatch(/慢慢挑。$/))
  const whole = Y.encodeStateVector(loadDoc(server.app, id))
  for (const { session } of windows) await until(() => expect(Y.encodeStateVector(session.doc)).toEqual(whole))
})
