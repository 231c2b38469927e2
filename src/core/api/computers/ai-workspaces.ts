import { get, post } from '../request'
import { addressesOf, type RemoteMode, type RemoteSession, signallingOf } from './remote-sessions'

export interface AiWorkspaceStatus {
  enabled: boolean
  t3codeAvailable: boolean
  access: RemoteMode
}

export interface AiWorkspaceSession extends RemoteSession {
  uiUrl: string
  uiToken: string
}

const at = addressesOf('t3code')
const signalling = signallingOf('t3code')

export const t3codeStatus = (computerId: string, agentId?: string) =>
  get<AiWorkspaceStatus>(at(computerId, '', agentId))
export const t3codeHandoff = (computerId: string, request: { threadId?: string }, agentId?: string) =>
  post(at(computerId, '/handoff', agentId), request)
export const t3codeSession = (computerId: string, request: { mode: RemoteMode; threadId?: string }, agentId?: string) =>
  post<AiWorkspaceSession>(at(computerId, '/sessions', agentId), request)
export const t3codeDirect = signalling.direct
export const t3codeSendCandidates = signalling.sendCandidates
export const t3codeReadCandidates = signalling.readCandidates
export const t3codeUpgrade = signalling.upgrade
