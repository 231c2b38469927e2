// The list of a computer's terminal sessions, and the words for a session's state.
import type {
  ActivityState,
  AiCli,
  CliToolStatus,
  ReportedSession,
  TerminalCli,
} from '@/core/api/computers/terminal-wire'
import { translate } from '@/core/i18n'
import {
  AI_CLI_NAMES,
  loginSessionName,
  MAIN_SESSION,
  parseTerminalSessionName,
  TERMINAL_CLI_NAMES,
} from '@/core/rules/computers/terminal-names'

export type TerminalSessionEntry = ReportedSession &
  Required<Pick<ReportedSession, 'origin' | 'cli' | 'title' | 'status' | 'createdAt' | 'attached' | 'windows'>>

export type SessionFilter = 'all' | 'running' | 'waiting' | 'agent' | 'human' | 'archived'

type Standing = { status: string; activityState?: ActivityState }

export const isRunning = ({ status }: Standing) => status === 'running'
export const isWaiting = (session: Standing) => isRunning(session) && session.activityState === 'waiting_approval'
export const isArchived = (entry: TerminalSessionEntry) => Boolean(entry.archived) && !isRunning(entry)
export const isMain = ({ name }: { name: string }) => name === MAIN_SESSION

/** Names that nobody gave: a computer reports its own, in Chinese, for these sessions too. */
function titleOf({ name, title }: ReportedSession, generated: string, cli: TerminalCli): string {
  if (title && title !== generated) return title
  if (isMain({ name })) return translate('terminal.main')
  if (name === loginSessionName(cli as AiCli)) return translate('terminal.signIn', { tool: cliName(cli) })
  return generated.replace(TERMINAL_CLI_NAMES.shell, cliName('shell'))
}

export const cliName = (cli: TerminalCli) => (cli === 'shell' ? translate('terminal.shell') : AI_CLI_NAMES[cli])

export function toSessionEntry(session: ReportedSession): TerminalSessionEntry {
  const parsed = parseTerminalSessionName(session.name)
  const {
    origin = parsed.origin,
    cli = parsed.cli,
    status = 'running',
    created = 0,
    attached = 0,
    windows = 1,
  } = session
  const createdAt = session.createdAt ?? Math.max(0, created) * 1000
  return { ...session, origin, cli, status, attached, windows, createdAt, title: titleOf(session, parsed.title, cli) }
}

/** The first measure in which two entries differ puts the greater first; then the name decides. */
const orderedBy =
  (measures: (entry: TerminalSessionEntry) => (number | boolean)[]) =>
  (a: TerminalSessionEntry, b: TerminalSessionEntry) => {
    const others = measures(b)
    return (
      measures(a)
        .map((own, index) => Number(others[index]) - Number(own))
        .find(Boolean) ?? a.name.localeCompare(b.name)
    )
  }

/** The main session and the current one are listed whether the computer has reported them yet or not. */
export function mergeTerminalSessions(
  reported: readonly ReportedSession[],
  currentName: string,
): TerminalSessionEntry[] {
  const main = { name: MAIN_SESSION, attached: currentName === MAIN_SESSION ? 1 : 0 }
  const current = { name: currentName, createdAt: Date.now(), attached: 1 }
  const byName = new Map([current, main, ...reported].map((session) => [session.name, toSessionEntry(session)]))
  return [...byName.values()].sort(orderedBy((entry) => [isRunning(entry), isMain(entry), entry.createdAt]))
}

const FILTERS: Record<SessionFilter, (entry: TerminalSessionEntry) => boolean> = {
  all: () => true,
  running: isRunning,
  waiting: isWaiting,
  agent: ({ origin }) => origin === 'agent',
  human: ({ origin }) => origin === 'human',
  archived: isArchived,
}

/** A search reaches into the archive too. */
export function filterTerminalSessions(
  entries: readonly TerminalSessionEntry[],
  { filter, query }: { filter: SessionFilter; query: string },
) {
  const wanted = query.trim().toLowerCase()
  const matches = ({ title, name, cli, model, branch, lastLine }: TerminalSessionEntry) =>
    [title, name, cliName(cli), model, branch, lastLine].filter(Boolean).join(' ').toLowerCase().includes(wanted)
  return entries
    .filter(
      (entry) => FILTERS[filter](entry) && (wanted ? matches(entry) : filter === 'archived' || !isArchived(entry)),
    )
    .sort(
      orderedBy((entry) => {
        const running = isRunning(entry)
        const time = running ? entry.createdAt : (entry.finishedAt ?? entry.createdAt)
        return [running, running && isMain(entry), isWaiting(entry), Boolean(entry.pinned), time]
      }),
    )
}

export function cliLoginBadge(status: CliToolStatus | undefined) {
  if (!status?.installed) return { text: translate('terminal.tool.missing'), tone: 'missing' } as const
  return status.authenticated
    ? ({ text: translate('terminal.tool.ready'), tone: 'ready' } as const)
    : ({ text: translate('terminal.tool.unauth'), tone: 'unauth' } as const)
}

export function aiSessionStateLabel(state: ActivityState | undefined) {
  if (state === 'working') return { text: translate('terminal.state.working'), tone: 'working' } as const
  return state === 'waiting_approval'
    ? ({ text: translate('terminal.state.waiting'), tone: 'waiting' } as const)
    : ({ text: translate('terminal.state.idle'), tone: 'idle' } as const)
}

export const usageLevel = (percent = 0) => (percent >= 85 ? 'danger' : percent >= 65 ? 'warn' : 'normal')

export function formatElapsed(
  start: number | undefined,
  end: number | undefined,
  now: number,
  endRequired = false,
): string {
  const hasEnded = start !== undefined && end !== undefined && end >= start
  if (!start || start < 0 || (endRequired && !hasEnded)) return ''
  const seconds = Math.max(0, Math.floor(((hasEnded ? end : now) - start) / 1000))
  const minutes = Math.floor(seconds / 60)
  if (seconds < 60) return `${seconds}s`
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`
}

export function formatAgo(time: number | undefined, now = Date.now()): string {
  if (!time || time < 0) return ''
  const minutes = Math.floor((now - time) / 60_000)
  const hours = Math.floor(minutes / 60)
  const days = Math.floor(hours / 24)
  if (minutes < 1) return translate('terminal.ago.now')
  if (hours < 1) return translate('terminal.ago.minutes', { n: minutes })
  if (days < 1) return translate('terminal.ago.hours', { n: hours })
  if (days === 1) return translate('terminal.ago.yesterday')
  return days < 30
    ? translate('terminal.ago.days', { n: days })
    : translate('terminal.ago.months', { n: Math.floor(days / 30) })
}
