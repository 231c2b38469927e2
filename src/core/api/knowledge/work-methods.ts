import type { Iso, Named, NameOnly, Open, Titled } from '../common'
import { get, path, post, put } from '../request'
import type { DiffLine } from './knowledge'

export type WorkMethodStatus =
  'pending' | 'waiting_consent' | 'active' | 'retired' | 'replaced' | 'expired' | 'rejected'
export type WorkMethodChangeKind = Open<
  'rule_add' | 'rule_replace' | 'rule_remove' | 'rewrite' | 'rollback' | 'disable' | 'restore' | 'copy'
>

export interface WorkMethodChange {
  changeKind: WorkMethodChangeKind
  ruleNo?: number | null
  ruleText?: string | null
  isNewWorkMethod?: boolean
  baseVersion?: number | null
  decidedBy?: NameOnly
  decidedAt?: Iso
}

/** A change of a work method, as its card in chat shows it. */
export interface WorkMethodCandidate extends Titled, WorkMethodChange {
  status: WorkMethodStatus
  effectPath: Open<'direct'>
  previousRuleText?: string | null
  description?: string
  version?: number
  diff: DiffLine[]
  body?: string
  agent: Named
  skillName: string
  changeNote?: string
  sourceMessage?: { authorId: string; authorName: string; body: string }
  expiresAt?: Iso
  voidReason?: string
  can: { confirm: boolean; dismiss: boolean; consent: boolean; withdraw: boolean }
}

/** The same, as the employee's page lists it. */
export interface WorkMethodProposal extends Titled, WorkMethodChange {
  status: WorkMethodStatus
  expiresAt?: Iso
  conversationId: string
  anchorMessageId: string
}

export interface WorkMethod {
  skillName: string
  title: string
  version: number
  state: Open<'stopped'>
  ruleCount: number
  description?: string
  confirmedAt?: Iso
  confirmedBy?: NameOnly
  readCount: number
  lastReadAt?: Iso
  conversationId?: string
}

export interface WorkMethodVersion extends WorkMethodChange {
  id: string
  version: number
  body: string
  readCount: number
  status?: WorkMethodStatus
}

export interface WorkMethodList {
  workMethods: WorkMethod[]
  candidates: WorkMethodProposal[]
  canManage: boolean
  notices?: { open: number; shown: number; sessions?: { total: number; done: number }; lastAckedAt?: Iso }
}

export interface Trainer {
  userId: string
  name?: string
  /** Still in the company. */
  member: boolean
}

const candidate = (id: string) => path`/kovra/learning/candidates/${id}`
const method = (agentId: string, methodId: string) => path`/kovra/learning/agents/${agentId}/work-methods/${methodId}`

export const workMethodCandidate = (id: string) => get<{ candidate: WorkMethodCandidate }>(candidate(id))
export const confirmWorkMethod = (id: string) => post(`${candidate(id)}/confirm`, {})
export const dismissWorkMethod = (id: string) => post(`${candidate(id)}/dismiss`, {})
export const acceptWorkMethodConsent = (id: string) => post(`${candidate(id)}/consent/accept`, {})
export const declineWorkMethodConsent = (id: string) => post(`${candidate(id)}/consent/decline`, {})
export const workMethods = (agentId: string) =>
  get<WorkMethodList>(path`/kovra/learning/agents/${agentId}/work-methods`)
export const workMethodVersions = (agentId: string, methodId: string) =>
  get<{ versions: WorkMethodVersion[] }>(`${method(agentId, methodId)}/versions`)
export const rollbackWorkMethod = (agentId: string, methodId: string, version: number) =>
  post(`${method(agentId, methodId)}/rollback`, { version })
export const disableWorkMethod = (agentId: string, methodId: string) => post(`${method(agentId, methodId)}/disable`, {})
export const restoreWorkMethod = (agentId: string, methodId: string) => post(`${method(agentId, methodId)}/restore`, {})
export const trainers = (agentId: string) =>
  get<{ trainers: Trainer[] }>(path`/kovra/learning/agents/${agentId}/trainers`)
export const setTrainers = (agentId: string, userIds: string[]) =>
  put(path`/kovra/learning/agents/${agentId}/trainers`, { userIds })
