// The socket has no heartbeat. But the server announces every message that it answers for, so an answer without its
// echo shows that the socket has gone mute.
import { getUserId } from '../session/session'
import { onEvent } from '../transport/events'
import { ws } from '../transport/socket'

export const ECHO_TIMEOUT_MS = 5000

const unheard = new Set<string | null | undefined>()

onEvent('message.new', ({ message }) => unheard.delete(message.clientId))
// A new socket owes no echo of what went before it.
onEvent('hello', () => unheard.clear())

export async function expectingEcho<Answer>(clientId: string, send: () => Promise<Answer>): Promise<Answer> {
  unheard.add(clientId)
  const answer = await send()
  setTimeout(() => unheard.delete(clientId) && getUserId() && ws.reconnect(), ECHO_TIMEOUT_MS)
  return answer
}
