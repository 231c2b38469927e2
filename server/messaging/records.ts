import type { PushDevice } from '@/core/api/account/account'
import type { ConversationKind } from '@/core/api/chat/conversations'
import type { ApiMessage } from '@/core/api/chat/messages'
import type { Iso } from '@/core/api/common'
import { pairId } from '../ids'
import { Table } from '../store/table'
import { type OfCompany, ofCompany } from '../store/tables'

export interface ConversationRecord extends OfCompany {
  kind: ConversationKind
  title: string
  topic: string | null
  members: string[]
  ownerId: string | null
  projectId: string | null
  createdAt: Iso
  archived: { at: Iso; by: string } | null
  pulledBy?: string
  /** Recipients of an e-mail thread who aren't participants. */
  addresses?: string[]
}

/** What one person has made of one conversation. */
export interface MarksRecord extends OfCompany {
  readSequence: number
  pinned: boolean
  muted: boolean
  mutedUntil: Iso | null
  /** The person left this direct chat after that message; a later one brings it back. */
  leftAfter?: number
}

export interface MessageRecord extends Omit<ApiMessage, 'attachment' | 'attachments' | 'quoted' | 'replyCount'> {
  companyId: string
  fileKeys?: string[]
}

/** `id` is the hash of the device's token. */
interface DeviceRecord extends Pick<PushDevice, 'platform'> {
  id: string
  userId: string
}

export const tables = () => ({
  conversations: ofCompany<ConversationRecord>(),
  marks: ofCompany<MarksRecord>(),
  messages: new Table<MessageRecord, 'conversation' | 'quoted' | 'sent' | 'poll'>({
    conversation: (message) => message.conversationId,
    quoted: (message) => message.quotedMessageId,
    sent: ({ conversationId, authorId, clientId }) => clientId && pairId(conversationId, authorId, clientId),
    poll: (message) => (message.poll?.expiresAt ? 'timed' : undefined),
  }),
  devices: new Table<DeviceRecord, 'user'>({ user: (device) => device.userId }),
})
