import { get, path, put } from '../request'
import type { AgentAutonomy, DevtoolsCapabilities, Preferences } from './me'

export const getPreferences = () => get<Preferences>('/me/preferences')
export const putPreferences = (preferences: Preferences) => put('/me/preferences', preferences)
export const getAllAutonomy = () => get<AgentAutonomy[]>('/agents/autonomy')
export const putAutonomy = (agentId: string, threshold: number) => put(path`/agents/${agentId}/autonomy`, { threshold })
export const getDevtoolsCapabilities = () => get<DevtoolsCapabilities>('/devtools/capabilities')
