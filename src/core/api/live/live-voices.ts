import { httpRaw } from '../../transport/http'
import { get, path, put } from '../request'

export interface LiveVoice {
  id: string
  name: string
  gender?: 'female' | 'male' | 'neutral' | null
  description?: string
  hasSample: boolean
}

export interface EmployeeLiveVoice {
  voice?: { id: string } | null
  locked: boolean
  voiceDisabled: boolean
}

export const liveVoices = () => get<{ voices: LiveVoice[] }>('/kovra/live-voices')
export async function liveVoiceSample(voiceId: string): Promise<Blob> {
  const response = await httpRaw(path`/kovra/live-voices/${voiceId}/sample`)
  if (!response.ok) throw new Error(`(${response.status})`)
  return response.blob()
}
export const employeeLiveVoice = (agentId: string) => get<EmployeeLiveVoice>(path`/kovra/agents/${agentId}/live-voice`)
export const setEmployeeLiveVoice = (agentId: string, voiceId: string | null) =>
  put(path`/kovra/agents/${agentId}/live-voice`, { voiceId })
