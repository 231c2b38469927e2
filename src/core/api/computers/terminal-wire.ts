// The text messages of a terminal link, the same on both roads. Binary messages are the terminal's own bytes.
// Times are in milliseconds.

export type AiCli = 'claude' | 'codex' | 'grok' | 'antigravity'
export type TerminalCli = AiCli | 'shell'
export type ActivityState = 'working' | 'waiting_approval' | 'idle'

export interface Grid {
  cols: number
  rows: number
}

/** As the computer reports it. What is left out follows from the name. */
export interface ReportedSession {
  name: string
  origin?: 'human' | 'agent'
  cli?: TerminalCli
  title?: string
  status?: string
  createdAt?: number
  /** In seconds, from older runtimes. */
  created?: number
  finishedAt?: number
  exitCode?: number
  attached?: number
  windows?: number
  workdir?: string
  branch?: string
  worktreeRel?: string
  cliSessionId?: string
  pinned?: boolean
  archived?: boolean
  summary?: string
  activityState?: ActivityState
  model?: string
  contextUsed?: number
  contextLimit?: number
  contextPercent?: number
  contextLabel?: string
  quota5hPercent?: number
  quota5hLabel?: string
  lastLine?: string
  paneCwd?: string
  paneCommand?: string
}

/** A tool's session that was started on the computer itself. */
export interface LocalToolSession {
  id: string
  tool: AiCli
  title: string
  workdir?: string
  updatedAt: number
  isActive: boolean
  canResumeInTerminal: boolean
  openTarget?: 'desktop'
  sessionId: string
}

export interface CliToolStatus {
  id: AiCli
  installed: boolean
  authenticated: boolean
}

export interface TerminalGitState {
  isRepo: boolean
  branch?: string
  files: { status: string; path: string }[]
  diffStat: string
  diffPreview: string
  sessionName?: string
  worktreeRel?: string
}

export interface SessionLog {
  /** Plain text. */
  content: string
  ansiContent?: string
  /** Turns, each under a "## " heading. */
  markdownContent?: string
}

type About = { sessionName: string }

export type TerminalCommand =
  | ({ type: 'resize' } & Grid)
  | { type: 'list_sessions' }
  | ({ type: 'git_status' | 'read_session_log' | 'resume_session' | 'kill_session' | 'remove_worktree' } & About)
  | { type: 'create_session'; cli: TerminalCli; title?: string; worktree?: true }
  | ({ type: 'resume_local_session' } & Pick<LocalToolSession, 'tool' | 'sessionId' | 'title' | 'workdir'>)
  | ({ type: 'update_session'; pinned?: boolean; archived?: boolean } & About)
  | { type: 'clear_completed'; onlyFailed?: true }

export type TerminalReport =
  | { type: 'ready'; workdir?: string; slotIsolated?: boolean }
  | { type: 'sessions'; sessions?: ReportedSession[]; localSessions?: LocalToolSession[]; clis?: CliToolStatus[] }
  | ({ type: 'session_created' } & About)
  | ({ type: 'session_ended' } & About)
  | ({ type: 'git_info' } & TerminalGitState)
  | ({ type: 'session_log' } & About & SessionLog)
  | { type: 'error'; message: string }
