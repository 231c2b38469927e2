import type { Iso, Open } from '../common'
import { buildQuery, del, get, patch, path, post } from '../request'

export interface MemoryItem {
  /** A key in the employee's store. */
  path: string
  body: string
  bodyTruncated: boolean
  kind: Open<'observation' | 'preference' | 'fact' | 'decision' | 'note'>
  pinned: boolean
  isIndex: boolean
  /** A participant id. */
  about?: string
  source: { conversationId?: string; conversationTitle?: string; projectId?: string; projectName?: string }
  private?: { conversationId: string; mine: boolean; ownerId?: string; ownerName?: string; ownerPresent: boolean }
  archived?: { batch: string }
  updatedAt: Iso
  editedBy?: string
  canEdit: boolean
  canDelete: boolean
}

export interface MemoryHealth {
  files: number
  bytes: number
  listed: number
  complete: boolean
  orphans: number
  indexOverLimit: number
  huge: number
  /** Counts the huge ones too. */
  large: number
  deadLinks: number
  lastTidy?: { at: Iso; outcome: Open<'restored' | 'restore-failed' | 'failed'>; backup: Open<'kept'> }
  needsAttention?: { at: Iso; backup: Open<'kept'>; why: string }
}

export interface MemoryList {
  items: MemoryItem[]
  location: 'computer' | 'server'
  computerName?: string
  health?: MemoryHealth
  hidden: number
  truncated: boolean
}

export type MemoryChange = { path: string } & ({ body: string } | { pinned: boolean })

/** Who looked at, or changed, what an employee remembers of the person. */
export interface MemoryViews {
  items: { action: 'viewed' | 'edited' | 'deleted'; viewerId: string; viewerName?: string; at: Iso }[]
  truncated: boolean
}

const memoriesOf = (agentId: string) => path`/kovra/agents/${agentId}/memories`

export const memories = (agentId: string) => get<MemoryList>(memoriesOf(agentId))
export const clearMemoryAttention = (agentId: string) => post(`${memoriesOf(agentId)}/clear-attention`)
export const updateMemory = (agentId: string, change: MemoryChange) => patch(memoriesOf(agentId), change)
export const deleteMemory = (agentId: string, key: string) => del(memoriesOf(agentId) + path`?path=${key}`)
export const memoryViews = (agentId?: string) => get<MemoryViews>(`/kovra/me/memory-views${buildQuery({ agentId })}`)
