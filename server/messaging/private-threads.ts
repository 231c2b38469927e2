import type { ApiWhisperMessage, ApiWhisperThread } from '@/core/api/chat/whispers'
import { found } from '../http/refusal'
import { asOwner, type Call } from '../http/route'
import { newestFirst } from '../time'
import { lastActivity, messagesOf } from './views'

const threadsFor = ({ db, company }: Call) =>
  db.conversations.by('company', company.id).filter(({ kind }) => kind === 'whisper')

export const privateThreadRoutes = [
  asOwner('GET /peek/agent-chats', (call): ApiWhisperThread[] => {
    const threads = threadsFor(call).map(
      (thread): ApiWhisperThread => ({
        id: thread.id,
        kind: thread.members.length > 2 ? 'group' : 'direct',
        members: thread.members,
        title: thread.title || null,
        about: thread.topic,
        msgCount: messagesOf(call, thread).length,
        createdAt: thread.createdAt,
        updatedAt: lastActivity(call, thread),
      }),
    )
    return newestFirst(threads, (thread) => thread.updatedAt)
  }),

  asOwner('GET /peek/agent-chats/:id/messages', (call): ApiWhisperMessage[] => {
    const thread = found(
      threadsFor(call).find(({ id }) => id === call.param('id')),
      'Thread',
    )
    return messagesOf(call, thread).map(
      ({ id, conversationId, authorId, kind, body, sequence, tool = null, createdAt }) => {
        return { id, conversationId, authorId, kind, body, sequence, tool, createdAt }
      },
    )
  }),
]
