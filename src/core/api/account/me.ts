import { uploadPicture } from '../../transport/uploads'
import type { Iso } from '../common'
import { get, patch, put } from '../request'

export interface Profile {
  id: string
  name: string
  initial: string
}

/** What an employee remembers of the person. `path` is a key in the server's store. */
export interface MemoryAboutMe {
  agentId: string
  agentName: string
  path: string
  body: string
  updatedAt: Iso
  source: { conversationTitle?: string }
}

export interface MyMemories {
  items: MemoryAboutMe[]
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

export interface MyAvatar {
  avatarUrl: string | null
}

export const renameMe = (name: string) => patch<Profile>('/kovra/me/profile', { name })
export const setMyAvatarPreset = (preset: string | null) => put<MyAvatar>('/kovra/me/avatar', { preset })
export const uploadMyAvatar = (picture: Blob) => uploadPicture<{ avatarUrl: string }>('/kovra/me/avatar', picture)
export const memoriesAboutMe = () => get<MyMemories>('/kovra/me/memories')
