// Whoever comes back mostly returns to the chat that they left, so its messages are asked for while the app still loads.
import { personalStorage } from '../session/personal-storage'
import { getUserId } from '../session/session'
import { readStored } from '../storage'
import { onEvent } from '../transport/events'
import { forgetAhead } from '../transport/http'
import { fetchPage } from './message-pages'

const LAST_CHAT_KEY = 'mirvox.chat.last'
const lastChat = personalStorage(LAST_CHAT_KEY)

export const noteLastChat = (conversationId: string) => lastChat.write(getUserId(), conversationId)

/** The server hasn't named the person yet. Should the chat be somebody else's, it refuses, and nobody waits for that. */
export async function askForLastChat(): Promise<void> {
  const conversationId = readStored(LAST_CHAT_KEY)
  if (conversationId) await fetchPage(conversationId)
}

// Nobody told what happened before the socket opened, so an answer that nobody has used by then may lack a message.
onEvent('hello', forgetAhead)
