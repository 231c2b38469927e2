import type { Iso } from '../common'
import { get } from '../request'

export type ParticipantKind = 'human' | 'agent'
export type PresenceStatus = 'avail' | 'working' | 'thinking' | 'waiting' | 'resting'

/** As much of a participant as it takes to draw one. */
export interface Person {
  id: string
  kind: ParticipantKind
  name: string
  role: string | null
  initial: string
  avatarBg: string
  avatarUrl: string | null
  status: PresenceStatus
  departed?: boolean
}

/** What only a digital employee has. */
export interface AgentConfig {
  configLocked?: boolean
  runtimeConfigLocked?: boolean
  selfServe?: boolean
  generalBase?: boolean
  nativeFastMode?: boolean
  jobDescription?: string | null
  systemPrompt?: string | null
  disabledTools?: string[]
  tools?: string[]
  model?: string | null
  fastModel?: string | null
  providerProfile?: string | null
  engine?: string | null
  engineInherit?: boolean | null
  computerId?: string | null
}

export interface ApiParticipant extends Omit<Person, 'role' | 'avatarUrl'>, AgentConfig {
  role?: string | null
  avatarUrl?: string | null
  statusUpdatedAt?: Iso
  bio?: string | null
  email?: string | null
  departedAt?: Iso | null
}

export interface UsableAgents {
  /** The employees that this person may not use. */
  outOfScope: string[]
  /** The departments that this person heads. */
  headOf: string[]
  canReadBudgets: boolean
}

export const getParticipants = () => get<ApiParticipant[]>('/participants')
