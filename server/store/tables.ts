import { pairId } from '../ids'
import type * as R from './records'
import { Table } from './table'

const company = (record: R.OfCompany) => record.companyId
const user = (record: { userId: string }) => record.userId
const ofCompany = <Record extends R.OfCompany>() => new Table<Record, 'company'>({ company })

export const createTables = () => ({
  users: new Table<R.UserRecord>(),
  sessions: new Table<R.SessionRecord, 'user'>({ user }),
  challenges: new Table<R.ChallengeRecord>(),
  devices: new Table<R.DeviceRecord, 'user'>({ user }),
  companies: new Table<R.CompanyRecord>(),
  members: new Table<R.MemberRecord, 'company' | 'user'>({ company, user }),
  invitations: ofCompany<R.InvitationRecord>(),
  employees: ofCompany<R.EmployeeRecord>(),
  memories: ofCompany<R.MemoryRecord>(),
  autonomy: ofCompany<R.AutonomyRecord>(),
  conversations: ofCompany<R.ConversationRecord>(),
  marks: ofCompany<R.MarksRecord>(),
  messages: new Table<R.MessageRecord, 'conversation' | 'quoted' | 'sent' | 'poll'>({
    conversation: (message) => message.conversationId,
    quoted: (message) => message.quotedMessageId,
    sent: ({ conversationId, authorId, clientId }) => clientId && pairId(conversationId, authorId, clientId),
    poll: (message) => (message.poll?.expiresAt ? 'timed' : undefined),
  }),
  turns: ofCompany<R.TurnRecord>(),
  files: new Table<R.FileRecord>(),
  runs: ofCompany<R.RunRecord>(),
  approvals: ofCompany<R.ApprovalRecord>(),
  computers: ofCompany<R.ComputerRecord>(),
  projects: ofCompany<R.ProjectRecord>(),
  boards: ofCompany<R.BoardRecord>(),
  cards: ofCompany<R.CardRecord>(),
  documents: ofCompany<R.DocumentRecord>(),
  events: ofCompany<R.EventRecord>(),
  receipts: ofCompany<R.ReceiptRecord>(),
})

export type Tables = ReturnType<typeof createTables>
