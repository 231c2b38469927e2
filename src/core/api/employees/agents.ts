import { uploadPicture } from '../../transport/uploads'
import type { Repeatable } from '../common'
import { del, path, post, put } from '../request'

interface AgentRuntime {
  model?: string | null
  fastModel?: string | null
  nativeFastMode?: boolean
  providerProfile?: string | null
  engine?: string
  /** Follow the computer's default engine. */
  inherit?: boolean
}

export interface AgentInput extends AgentRuntime {
  name: string
  role?: string
  jobDescription?: string
  systemPrompt?: string
  bio?: string
  avatarBg?: string
  computerId?: string | null
}

export type AgentChanges = Partial<Omit<AgentInput, 'computerId'>> & { avatarUrl?: string | null }

/** The engine really used: the computer's default when it lacks the one asked for. */
interface EngineTaken {
  engine?: string
}

export const createAgent = (agent: Repeatable<AgentInput>, mode?: 'self-serve') =>
  post<EngineTaken & { id: string }>(mode === 'self-serve' ? '/agents?mode=self-serve' : '/agents', agent)
export const updateAgent = (id: string, changes: AgentChanges) => put(path`/agents/${id}`, changes)
export const offboardAgent = (id: string) => del(path`/agents/${id}`)
export const rehireAgent = (id: string) => post(path`/agents/${id}/rehire`)
export const assignAgentComputer = (id: string, to: AgentRuntime & { computerId: string }) =>
  post<EngineTaken>(path`/agents/${id}/computer`, to)
export const generateAgentAvatar = (id: string) => post<{ url: string }>(path`/agents/${id}/avatar/generate`)
export const uploadAgentAvatar = (id: string, picture: Blob) =>
  uploadPicture<{ url: string }>(path`/agents/${id}/avatar`, picture)
export const setAgentAvatarPreset = (id: string, preset: string | null) =>
  put<{ url: string | null }>(path`/agents/${id}/avatar`, { preset })
