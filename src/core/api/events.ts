import type { ConversationPatch } from './chat/conversations'
import type { ApiMessage, Poll, PollTally, Reaction } from './chat/messages'
import type { Iso, Open } from './common'
import type { Person, PresenceStatus } from './company/participants'
import type { ComputerStatus } from './computers/computers'
import type { ConveneNews } from './live/convene'

interface AboutMessage {
  conversationId: string
  messageId: string
}

interface DocumentUpdate {
  documentId: string
  updateB64: string
}

/** What each realtime event carries beside its `type` and `companyId`. */
export interface EventFields {
  hello: unknown
  'workspace.membership': { recipientUserIds: string[]; kind: Open<'workspace_deleted' | 'removed'>; userId: string }

  'message.new': { conversationId: string; message: ApiMessage }
  'message.delta': AboutMessage & { authorId: string; delta: string; done?: boolean; sequence: number }
  'message.reactions': AboutMessage & { reactions: Reaction[] }
  'poll.updated': AboutMessage & { poll: Poll; tallies: PollTally[] }
  /** `agentId` names whoever types, a person too. */
  typing: { conversationId: string; agentId: string; done?: boolean; activityLabel?: string }
  'conversation.updated': { conversationId: string; patch: ConversationPatch }
  'group.pulled': { conversationId: string; agentId?: string }

  'participants.status': { participantId: string; status: PresenceStatus; statusUpdatedAt: Iso }
  'participants.avatar': { participantId: string; avatarUrl: string | null }
  'participants.renamed': { participantId: string; name: string; initial: string }
  'participants.added': { participant: Person & { statusUpdatedAt?: Iso } }
  'participants.roster_changed': unknown

  'computers.status': { computerId: string; status: ComputerStatus }

  'calendar.changed': { kind: Open<'event.created' | 'event.updated' | 'event.deleted'>; eventId: string }
  'calendar.reminder': {
    eventId: string
    occurrenceAt: Iso
    leadMinutes: number
    title: string
    recipientUserIds: string[]
  }

  'doc.sync': { documentId: string; stateB64: string }
  'doc.update': DocumentUpdate
  'doc.awareness': DocumentUpdate
  'doc.error': {
    documentId: string
    error: Open<'read_only' | 'not_found' | 'too_large' | 'bad_update' | 'unknown_content'>
  }
  'doc.changed': { documentId?: string }
  'doc.mention': {
    documentId: string
    documentTitle: string
    mentionerId: string
    mentionerName: string
    mentionedIds: string[]
  }

  'board.changed': { kind: string; boardId: string; cardId?: string }
  'live_call.updated': AboutMessage & { body: string }
  'knowledge_review.updated': { itemId: string }
  'knowledge_consent.updated': { itemId: string }
  'learned_skill.updated': { lsvId?: string; agentId: string }
  convene: ConveneNews
}

export type EventType = keyof EventFields

export type RealtimeEvent<Type extends EventType = EventType> = {
  [Each in Type]: { type: Each; companyId?: string } & EventFields[Each]
}[Type]

/** What the client says on the socket. */
export type ClientFrame =
  | { type: 'presence'; foreground: boolean }
  | { type: 'doc.subscribe'; documentId: string; replaySupported: true }
  | { type: 'doc.unsubscribe'; documentId: string }
  | ({ type: 'doc.update' | 'doc.awareness' } & DocumentUpdate)
  | { type: 'doc.mention.notify'; documentId: string; mentionedIds: string[] }
