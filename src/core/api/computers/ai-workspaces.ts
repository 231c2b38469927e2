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

export const aiWorkspacesApi = {
  t3codeStatus: (computerId: string, agentId?: string) => get<AiWorkspaceStatus>(at(computerId, '', agentId)),
  t3codeHandoff: (computerId: string, request: { threadId?: string }, agentId?: string) =>
    post(at(computerId, '/handoff', agentId), request),
  t3codeSession: (computerId: string, request: { mode: RemoteMode; threadId?: string }, agentId?: string) =>
    post<AiWorkspaceSession>(at(computerId, '/sessions', agentId), request),
  t3codeDirect: signalling.direct,
  t3codeSendCandidates: signalling.sendCandidates,
  t3codeReadCandidates: signalling.readCandidates,
  t3codeUpgrade: signalling.upgrade,
}
