import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { mailLoginLink } from './account/challenges'
import { perform, type Rhythm } from './employees/performance'
import { found } from './http/refusal'
import { newId } from './ids'
import { appendMessage, type MessageDraft, postMessage } from './messaging/post'
import { toApiMessage } from './messaging/views'
import { type ServerOptions, startServer } from './server'
import type { NoPromise } from './store/store'
import { caller, signIn } from './testing/caller'
import { mixedMessage } from './testing/filler'
import { Interceptor } from './testing/interceptor'

export * from './seed/handles'
export type { Caller, SignedIn } from './testing/caller'
export type TestServer = Awaited<ReturnType<typeof startTestServer>>

/** The real server in this process, with a folder and a port of its own. Employees answer within about 0.2 s. */
export async function startTestServer(options: Partial<Omit<ServerOptions, 'relay'>> = {}) {
  const dataDir = options.dataDir ?? mkdtempSync(join(tmpdir(), 'kovra-'))
  const interceptor = new Interceptor()
  const log = (line: string) => line.startsWith('Fault') && console.error(line)

  async function start(port: number) {
    const started = await startServer({
      pace: 0.05,
      layers: [],
      xDesktop: false,
      log,
      ...options,
      dataDir,
      port,
      relay: interceptor.relay,
    })
    started.app.hub.courier = interceptor.courier
    return started
  }

  const removeOwnFolder = () => options.dataDir ?? rmSync(dataDir, { recursive: true, force: true })
  let running = await start(options.port ?? 0).catch((error) => {
    removeOwnFolder()
    throw error
  })
  const { url, port } = running
  const conversation = (id: string) => found(running.app.db.conversations.get(id), id)
  const write = <Result>(change: () => NoPromise<Result>) => running.app.store.write<Result>(change)
  const sockets = (userId?: string) =>
    [...running.app.hub.connections].filter((each) => !userId || each.userId === userId)

  return {
    url,
    dataDir,
    /** The server's insides, for states that no operation reaches; change records inside `write`. */
    get app() {
      return running.app
    },
    write,

    signIn: (email: string, companyId?: string) => signIn(running.app, email, companyId),
    /** Calls without a session. */
    anonymous: caller(url, {}),
    outbox: () => running.app.outbox.newestFirst(),
    /** A one-time sign-in link, as an administrator would hand it out. */
    loginLink: (email: string) => write(() => mailLoginLink(running.app, email)),

    intercept: interceptor.intercept,
    interceptEvents: interceptor.interceptEvents,
    /** Every request to the API so far, like "GET /search?q=tea". */
    requests: interceptor.requests,
    socketCount: (userId?: string) => sockets(userId).length,
    cutSockets(userId?: string): void {
      for (const { socket } of sockets(userId)) socket.terminate()
    },

    /** Stores and announces a message of anyone, an employee too, and wakes nobody. */
    say: (conversationId: string, authorId: string, body: string, more?: Partial<MessageDraft>) =>
      write(() =>
        toApiMessage(
          running.app,
          postMessage(running.app, conversation(conversationId), { authorId, body, ...more }),
          authorId,
        ),
      ),

    /** Stores many messages at once and tells nobody; they are of mixed kinds and lengths unless `draft` is given. */
    fill(conversationId: string, count: number, draft?: (index: number) => Partial<MessageDraft>): void {
      const { app } = running
      const filled = conversation(conversationId)
      write(() => {
        for (let index = 0; index < count; index++) {
          const authorId = filled.members[Math.floor(index / 2) % filled.members.length] ?? ''
          appendMessage(app, filled, { authorId, ...(draft ? draft(index) : mixedMessage(app, filled, index)) })
        }
      })
    },

    /** Has an employee write the text in pieces; settles when the message is stored. */
    stream(conversationId: string, employeeId: string, text: string, rhythm?: Partial<Rhythm>): Promise<void> {
      const turn = {
        id: newId('m-'),
        companyId: conversation(conversationId).companyId,
        conversationId,
        employeeId,
        prompt: '',
        cause: 'message',
      } as const
      return perform(running.app, turn, { activity: 'writing', text }, { pieces: 100, gapMs: 20, ...rhythm })
    },

    /** Same port, same folder. `whileDown` runs in between. */
    async restart(whileDown?: () => unknown): Promise<void> {
      await running.close()
      // Callers in this process must see their kept connections end before they use them again.
      await sleep(10)
      await whileDown?.()
      running = await start(port)
    },

    async stop(): Promise<void> {
      await running.close()
      removeOwnFolder()
    },
  }
}
