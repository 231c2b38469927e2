// What owners and admins may look into: the audit log, the employees' conversations, and what the platform may see.
import type { MessageKind } from '../chat/messages'
import type { Attachment } from '../chat/uploads'
import type { Iso, NameOnly, Open, Rows, Titled } from '../common'
import { buildQuery, get, path, put } from '../request'
import type { ParticipantKind, Person } from './participants'

export interface PlatformAccess {
  workProcess: { granted: boolean; answered: boolean; updatedAt: Iso | null }
}

export interface AuditEvent {
  id: string
  at: Iso
  actor: { userId: string; name: string | null; email: string | null } | null
  kind: string
  detail: string | Record<string, unknown> | null
}

export type OversightPerson = Omit<Person, 'status'>

interface Said {
  authorName: string
  body: string
}

interface WithFiles {
  attachments?: Attachment[]
  attachment?: Attachment
}

export interface OversightConversation extends Titled {
  kind: 'direct' | 'group'
  members: OversightPerson[]
  hasHuman: boolean
  projectName: string | null
  archivedAt: Iso | null
  updatedAt: Iso
  messageCount: number
  lastMessage: (Said & WithFiles) | null
  matchedMessage: Said | null
}

export interface OversightMessage extends Said, WithFiles {
  id: string
  kind: MessageKind
  createdAt: Iso
  sequence: number
  authorId: string
  authorKind: ParticipantKind
  quoted: Said | null
  email: { subject: string; from: string; attachments: { id: string; filename: string; url?: string }[] } | null
  tool: NameOnly | null
}

export interface OversightList {
  agents: OversightPerson[]
  people: OversightPerson[]
  conversations: OversightConversation[]
  nextBefore: string | null
}

export interface OversightHistory {
  conversation: OversightConversation
  /** Oldest first. */
  messages: OversightMessage[]
  hasMore: boolean
  liveCallsCount: number
}

export interface OversightLiveCall {
  id: string
  startedAt: Iso
  state: string
}

export interface OversightTurn {
  seq: number
  at: Iso
  speaker: Open<'agent' | 'system'>
  text: string
}

interface Page<Cursor = string> {
  limit?: number
  before?: Cursor | null
}

interface OversightFilter extends Page {
  agentId?: string
  personId?: string
  kind?: 'all' | 'direct' | 'group' | 'agent_only'
  q?: string
}

const conversation = (id: string) => path`/kovra/admin/agent-conversations/${id}`

export const platformAccess = () => get<PlatformAccess>('/kovra/admin/platform-access')
export const setPlatformAccess = (workProcess: boolean) => put('/kovra/admin/platform-access', { workProcess })
export const auditEvents = ({ limit, before, kind }: Page & { kind?: string } = {}) =>
  get<Rows<AuditEvent> & { nextBefore: string | null }>(
    `/kovra/admin/audit-events${buildQuery({ limit, before, kind })}`,
  )
export function agentOversightConversations({ agentId, personId, kind, q, limit, before }: OversightFilter = {}) {
  const query = buildQuery({ agentId, personId, kind: kind === 'all' ? null : kind, q: q?.trim(), limit, before })
  return get<OversightList>(`/kovra/admin/agent-conversations${query}`)
}
export const agentOversightMessages = (id: string, { limit, before, q }: Page<number> & { q?: string } = {}) =>
  get<OversightHistory>(`${conversation(id)}/messages${buildQuery({ limit, before, q: q?.trim() })}`)
export const agentOversightLiveCalls = (id: string, { limit, before }: Page = {}) =>
  get<{ calls: OversightLiveCall[] }>(`${conversation(id)}/live-calls${buildQuery({ limit, before })}`)
export const agentOversightLiveCallTranscript = (
  id: string,
  callId: string,
  { afterSeq, limit }: { afterSeq?: number; limit?: number } = {},
) =>
  get<{ turns: OversightTurn[] }>(
    conversation(id) + path`/live-calls/${callId}/transcript` + buildQuery({ afterSeq, limit }),
  )
