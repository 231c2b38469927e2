import { once } from 'node:events'
import { WebSocket } from 'ws'
import type { EventType, RealtimeEvent } from '@/core/api/events'
import { openSession } from '../account/sessions'
import type { App } from '../app'
import { userByEmail } from '../http/identity'
import { companiesOf } from '../http/membership'
import { found } from '../http/refusal'

export type Caller = ReturnType<typeof caller>
export type SignedIn = Awaited<ReturnType<typeof signIn>>

/** Paths are those after "/api". A refusal is thrown with its `status` and `code`; `request` gives the bare answer. */
export function caller(url: string, headers: Record<string, string>) {
  const request = (method: string, path: string, body?: unknown) =>
    fetch(`${url}/api${path}`, {
      method,
      headers: { 'content-type': 'application/json', ...headers },
      body: body instanceof Uint8Array ? new Uint8Array(body) : JSON.stringify(body),
    })

  const operation =
    (method: string) =>
    async <Answer = unknown>(path: string, body?: unknown): Promise<Answer> => {
      const response = await request(method, path, body)
      const answer = await response.json()
      if (response.ok) return answer
      throw Object.assign(new Error(`${method} ${path}: ${answer.error}`), {
        status: response.status,
        code: answer.code,
      })
    }

  return {
    request,
    get: operation('GET'),
    post: operation('POST'),
    put: operation('PUT'),
    patch: operation('PATCH'),
    delete: operation('DELETE'),
  }
}

/** Opens a socket as the caller, and gathers what it hears. */
async function listen(url: string, { post }: Caller) {
  const { ticket } = await post<{ ticket: string }>('/auth/ws-ticket')
  const socket = new WebSocket(`${url.replace('http', 'ws')}/ws?t=${ticket}`)
  const events: RealtimeEvent[] = []
  socket.on('message', (data) => events.push(JSON.parse(String(data))))
  await once(socket, 'open')
  return {
    socket,
    events,
    /** The events of one type, after everything that was sent so far has arrived. */
    async heard<Type extends EventType>(type: Type): Promise<RealtimeEvent<Type>[]> {
      socket.ping()
      await once(socket, 'pong')
      return events.filter((event) => event.type === type) as RealtimeEvent<Type>[]
    },
  }
}

/** A session without the mailed code, so that outbox, rate limit and interceptions see nothing of it. */
export async function signIn(app: App, email: string, wantedCompanyId?: string) {
  const userId = found(userByEmail(app, email), email).id
  const token = app.store.write(() => openSession(app, userId))
  const companyId = wantedCompanyId ?? companiesOf(app, userId)[0]?.id ?? ''
  const calls = caller(app.url, { authorization: `Bearer ${token}`, ...(companyId && { 'x-company-id': companyId }) })
  return { ...calls, token, userId, companyId, listen: () => listen(app.url, calls) }
}
