import type { Iso, Open } from '../common'
import { formQuery, get, path, post, postOnce } from '../request'
import type { Attachment } from './uploads'

export type MessageKind = 'text' | 'tool' | 'email' | 'system' | 'poll' | 'whisper-link'

export interface Reaction {
  emoji: string
  count: number
  users: string[]
}

export type PollMode = 'single' | 'multi'

export interface Poll {
  question: string
  options: { id: string; text: string }[]
  mode: PollMode
  expiresAt?: Iso | null
  closedAt?: Iso | null
  closedReason?: Open<'expired' | 'closed'> | null
}

export interface PollTally {
  optionId: string
  count: number
  voterIds: string[]
}

export interface PollInput {
  conversationId: string
  question: string
  mode: PollMode
  options: string[]
  expiresInMinutes: number | null
}

export interface QuotedMessage {
  id: string
  authorId: string
  authorName?: string
  kind: MessageKind
  /** At most 240 characters. */
  body: string
  sequence: number
}

export interface ToolCall {
  name: string
  arg: string
  detail: string
  status: string
  icon?: 'web' | 'github' | 'figma' | 'db'
}

export interface WhisperLink {
  pair: [string, string]
  snippet: string
  count: number
}

export interface EmailHeader {
  direction: 'in' | 'out'
  subject: string
  from: string
  to?: string[]
  cc?: string[]
}

/** The parsed body of a system message. Its `kind` decides which fields are read, and each is checked where it is. */
export type SystemMessageBody = Record<string, unknown>

export interface ApiMessage {
  id: string
  conversationId: string
  authorId: string
  kind: MessageKind
  /** Markdown; a JSON text for the kind "system". */
  body: string
  createdAt: Iso
  /** From 1 in each conversation, without holes. */
  sequence: number
  clientId?: string
  reactions?: Reaction[]
  attachment?: Attachment
  attachments?: Attachment[]
  /** Without `quoted`: the original was deleted. */
  quotedMessageId?: string
  quoted?: QuotedMessage
  replyCount?: number
  tool?: ToolCall
  whisperLink?: WhisperLink
  email?: EmailHeader
  poll?: Poll
  pollTallies?: PollTally[]
  approvalId?: string
  learnedSkillVersionId?: string
  handoffRequestId?: string
}

export interface LinkPreview {
  url?: string
  finalUrl?: string
  title?: string | null
  description?: string | null
  image?: string | null
  siteName?: string | null
  empty?: boolean
}

export interface MessageReactions {
  reactions: Reaction[]
}

/** The newest `limit` messages below the sequence `before`, oldest first. */
export const getMessages = (conversationId: string, { before, limit }: { before?: number; limit?: number } = {}) =>
  get<ApiMessage[]>(path`/conversations/${conversationId}/messages` + formQuery({ before, limit }))
export const getReplies = (conversationId: string, messageId: string) =>
  get<ApiMessage[]>(path`/conversations/${conversationId}/messages/${messageId}/replies`)
export function sendMessage(
  conversationId: string,
  body: string,
  attachments?: Attachment | Attachment[],
  quotedMessageId?: string,
  clientId?: string,
) {
  const files = [attachments ?? []].flat()
  return post<ApiMessage>(path`/conversations/${conversationId}/messages`, {
    body,
    ...(files.length > 0 && { attachment: files[0], attachments: files }),
    quotedMessageId,
    clientId,
  })
}
export const toggleReaction = (messageId: string, emoji: string) =>
  post<MessageReactions>(path`/messages/${messageId}/reactions`, { emoji })
export const createPoll = (poll: PollInput) => postOnce('/polls', poll)
/** `optionIds` is the whole new choice; an empty one withdraws the vote. */
export const castPollVote = (pollId: string, optionIds: string[]) => post(path`/polls/${pollId}/vote`, { optionIds })
export const closePoll = (pollId: string) => post(path`/polls/${pollId}/close`)
