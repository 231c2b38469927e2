import type { Iso } from '../common'
import { get, path } from '../request'
import type { ApiMessage, ToolCall } from './messages'

/** A conversation among digital employees alone, which only the company's owner may watch. */
export interface ApiWhisperThread {
  id: string
  kind: 'group' | 'direct'
  members: string[]
  title?: string | null
  about?: string | null
  msgCount: number
  createdAt: Iso
  updatedAt: Iso
}

export interface ApiWhisperMessage
  extends Pick<ApiMessage, 'id' | 'conversationId' | 'authorId' | 'kind' | 'body' | 'sequence' | 'createdAt'> {
  tool: ToolCall | null
}

export const getWhispers = () => get<ApiWhisperThread[]>('/peek/agent-chats')
export const getWhisperMessages = (threadId: string) =>
  get<ApiWhisperMessage[]>(path`/peek/agent-chats/${threadId}/messages`)
