import type { CompanyRole, PushDevice } from '@/core/api/account/account'
import type { AgentAutonomy, MemoryAboutMe, Preferences } from '@/core/api/account/me'
import type { ConversationKind } from '@/core/api/chat/conversations'
import type { ApiMessage } from '@/core/api/chat/messages'
import type { Iso } from '@/core/api/common'
import type { GrantableRole } from '@/core/api/company/companies'
import type { AgentConfig, PresenceStatus } from '@/core/api/company/participants'
import type { ApiComputer } from '@/core/api/computers/computers'
import type { Approval } from '@/core/api/inbox/approvals'
import type { DocumentSummary } from '@/core/api/knowledge/documents'
import type { Board, BoardCard, BoardColumn, CardComment } from '@/core/api/work/boards'
import type { CalendarEvent } from '@/core/api/work/calendar'
import type { Project } from '@/core/api/work/projects'
import type { WorkItemStatus } from '@/core/api/work/work-items'
import type { Trade } from '../employees/script'
import type { SampleName } from '../seed/samples'

export type Language = 'zh-CN' | 'en'

export interface OfCompany {
  id: string
  companyId: string
}

export interface Face {
  name: string
  avatarBg: string
  /** The path of a library picture, or the key of a stored file. */
  avatar: string | null
}

export interface UserRecord extends Face {
  id: string
  email: string
  standing: 'active' | 'suspended' | 'waitlisted' | 'deleted'
  preferences: Preferences
  operator?: boolean
  deletionRequestId?: string
}

/** `id` is the hash of the token. */
export interface SessionRecord {
  id: string
  userId: string
  expiresAt: Iso
}

/** A mailed code or link. There is one for each purpose and address, so a newer one ends the older. */
export interface ChallengeRecord {
  id: string
  hash: string
  expiresAt: Iso
}

/** `id` is the hash of the device's token. */
export interface DeviceRecord extends Pick<PushDevice, 'platform'> {
  id: string
  userId: string
}

export interface CompanyRecord {
  id: string
  name: string
  slug: string
  language: Language
  flags: Record<string, boolean>
  platformProvisioning: boolean
  presignsUploads: boolean
  createdAt: Iso
  updateAvailable?: boolean
  seatLimits?: { agents: number; humans: number }
  credits?: { granted: number; used: number }
}

export interface MemberRecord extends OfCompany {
  userId: string
  role: CompanyRole
  title: string | null
  joinedAt: Iso
  /** Those who left stay listed, or their messages would lose their author. */
  departedAt: Iso | null
  /** Shown until the person connects. */
  usualStatus: PresenceStatus
}

export interface InvitationRecord extends OfCompany {
  tokenHash: string
  inviterId: string
  email?: string
  role: GrantableRole
  note: string | null
  maxUses: number
  acceptedBy: string[]
  lastAcceptedAt?: Iso
  lastOpenedAt?: Iso
  expiresAt: Iso
  revoked: boolean
}

export interface EmployeeRecord extends OfCompany, Face {
  role: string
  bio: string
  trade: Trade
  usualStatus: PresenceStatus
  departedAt: Iso | null
  config: AgentConfig
  /** Only owners, admins and `userIds` may use the employee. */
  scope?: { department: { id: string; name: string }; userIds: string[]; takesRequests: boolean }
}

export type MemoryRecord = OfCompany & Omit<MemoryAboutMe, 'agentName'> & { userId: string }
export type AutonomyRecord = OfCompany & AgentAutonomy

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

/** An answer that an employee still owes; `id` becomes the id of its message. */
export interface TurnRecord extends OfCompany {
  conversationId: string
  employeeId: string
  prompt: string
}

/** `id` is the key, which the server makes, and the only thing that ever becomes a path. */
export interface FileRecord {
  id: string
  /** None for a person's picture, which all their companies show. */
  companyId: string | null
  ownerId: string
  name: string
  mime: string
  size: number
  /** False between the signing of an upload and the arrival of its bytes. */
  stored: boolean
  sample?: SampleName
}

/** The record that a create with a `requestId` made. */
export interface ReceiptRecord extends OfCompany {
  recordId: string
}

export type ComputerRecord = OfCompany & ApiComputer
export type ProjectRecord = OfCompany & Omit<Project, 'conversationCount'>
export type DocumentRecord = OfCompany & DocumentSummary & { updatedBy: string }
export type BoardRecord = OfCompany & Board & { projectId: string | null; columns: BoardColumn[] }

export interface CardRecord extends OfCompany, Omit<BoardCard, 'commentCount'> {
  boardId: string
  workItemStatus: WorkItemStatus | null
  comments: CardComment[]
}

export interface EventRecord extends OfCompany, CalendarEvent {
  /** What has been dealt with, so that a restart neither repeats nor skips it. */
  remindedOf?: Iso
  firedAt?: Iso
  failedAt?: Iso
}

export interface ApprovalRecord
  extends OfCompany,
    Pick<Approval, 'kind' | 'status' | 'summary' | 'createdAt' | 'expiresAt' | 'decidedAt' | 'decisionNote'> {
  requesterId: string
  agentId: string
  deciderId: string | null
}

/** One stretch of an employee's work. */
export interface RunRecord extends OfCompany {
  employeeId: string
  conversationId: string | null
  activity?: string
  seconds: number
  failed: boolean
  endedAt: Iso
}
