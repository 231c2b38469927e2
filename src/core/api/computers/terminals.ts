import { get, path, post } from '../request'
import { addressesOf, type RemoteMode, type RemoteSession, signallingOf } from './remote-sessions'
import type { ActivityState } from './terminal-wire'

export interface TerminalRequest {
  mode: RemoteMode
  tmuxSession: string
  loginCli?: string
  cols: number
  rows: number
}

/** A coding tool at work on the computer. Times are in milliseconds. */
export interface AiSessionItem {
  id: string
  title: string
  tool: 'grok' | 'claude' | 'codex' | 'antigravity' | 'cursor' | 'opencode' | 'shell'
  source: 'desktop_app' | 't3code' | 'tmux'
  status: 'running' | 'completed' | 'failed'
  activityState: ActivityState
  createdAt: number
  updatedAt?: number
  model?: string
  contextLabel?: string
  contextPercent?: number
  quota5hLabel?: string
  lastLine?: string
  canQuickRespond: boolean
  openTarget: 'desktop' | 't3code' | 'terminal'
  threadId?: string
  sessionName: string
}

export interface TerminalResponse {
  action: 'approve' | 'approve_y' | 'reject' | 'interrupt'
}

const at = addressesOf('terminals')
const signalling = signallingOf('terminals')

export const terminal = (computerId: string, agentId?: string) =>
  get<{ terminalAvailable: boolean }>(at(computerId, '', agentId))
export const terminalActivity = (computerId: string, agentId?: string) =>
  get<{ items: AiSessionItem[]; canControl: boolean }>(at(computerId, '/activity', agentId))
export const terminalRespond = (
  computerId: string,
  sessionName: string,
  response: TerminalResponse,
  agentId?: string,
) => post(at(computerId, path`/sessions/${sessionName}/respond`, agentId), response)
export const terminalSession = (computerId: string, request: TerminalRequest, agentId?: string) =>
  post<RemoteSession & { path: string }>(at(computerId, '/sessions', agentId), request)
export const terminalDirect = signalling.direct
export const terminalSendCandidates = signalling.sendCandidates
export const terminalReadCandidates = signalling.readCandidates
export const terminalUpgrade = signalling.upgrade
