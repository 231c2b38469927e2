import type { Iso } from './common'

export interface Profile {
  id: string
  name: string
  initial: string
}

/** What an employee remembers of the person. `path` is a key in the server's store. */
export interface MyMemory {
  agentId: string
  agentName: string
  path: string
  body: string
  updatedAt: Iso
  source: { conversationTitle?: string }
}

export interface MyMemories {
  items: MyMemory[]
  onComputers: number
}

export type Preferences = Record<string, unknown>

export interface AgentAutonomy {
  userId: string
  agentId: string
  pulled: number
  led: number
  dissolved: number
  /** From 0 to 1. */
  threshold: number
}

export interface DevtoolsCapabilities {
  enabled: boolean
  canEnable: boolean
  localDev: boolean
  productionDevMode: boolean
  role: string
}
