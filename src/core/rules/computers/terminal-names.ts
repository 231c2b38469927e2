// A terminal session's name says who started it, and with which tool.
import type { AiCli, TerminalCli } from '../../api/computers/terminal-wire'

export const MAIN_SESSION = 'main'
export const SESSION_TITLE_MAX = 60

export const AI_CLI_NAMES: Record<AiCli, string> = {
  claude: 'Claude Code',
  codex: 'Codex CLI',
  grok: 'Grok Build',
  antigravity: 'Antigravity',
}
export const TERMINAL_CLI_NAMES: Record<TerminalCli, string> = { ...AI_CLI_NAMES, shell: 'Shell 终端' }

export const CLI_TOOL_BUTTONS = ['claude', 'codex', 'grok', 'antigravity'] as const
export const NEW_SESSION_CLIS = ['grok', 'claude', 'codex', 'antigravity', 'shell'] as const

export const loginSessionName = (cli: AiCli) => `xe-login-${cli}`

/** Whoever may control the computer types into these without pausing the employee. */
export const isHumanTerminalSession = (name?: string | null) =>
  !name || name === MAIN_SESSION || /^(hu|xe-login)-/.test(name)

export function parseTerminalSessionName(name: string): { origin: 'human' | 'agent'; cli: TerminalCli; title: string } {
  if (name === MAIN_SESSION) return { origin: 'human', cli: 'shell', title: '主终端' }
  const login = CLI_TOOL_BUTTONS.find((each) => name === loginSessionName(each))
  if (login) return { origin: 'human', cli: login, title: `登录 ${AI_CLI_NAMES[login]}` }

  const [, starter, tool, id] = /^(hu|xe)-([a-z]+)-([A-Za-z0-9]+)$/.exec(name) ?? []
  const cli = (starter === 'hu' ? NEW_SESSION_CLIS : CLI_TOOL_BUTTONS).find((each) => each === tool)
  if (!cli) return { origin: 'human', cli: 'shell', title: name }
  return { origin: starter === 'hu' ? 'human' : 'agent', cli, title: `${TERMINAL_CLI_NAMES[cli]} · ${id}` }
}
