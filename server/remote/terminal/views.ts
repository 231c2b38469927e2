import { posix } from 'node:path'
import { stripVTControlCharacters } from 'node:util'
import type { LocalToolSession, ReportedSession, SessionLog } from '@/core/api/computers/terminal-wire'
import type { AiSessionItem } from '@/core/api/computers/terminals'
import { isHumanTerminalSession } from '@/core/rules/computers/terminal-names'
import type { App } from '../../app'
import type { TerminalRecord } from './records'
import type { Terminals } from './terminals'

/** The scripted tools count a character as a token. */
const CONTEXT_LIMIT = 8000
const SCRIPTED_MODEL = 'sample-1'

export const shownPath = (workdir = '') => posix.join('/workspace', workdir)
const plain = (output: string) => stripVTControlCharacters(output).replaceAll('\r', '')

function lastLineOf(output: string): string | undefined {
  const lines = plain(output.slice(-2000)).split('\n')
  return lines
    .map((line) => line.trim())
    .findLast((line) => line.length > 1)
    ?.slice(0, 200)
}

function toolFigures({ cli, log }: TerminalRecord) {
  if (cli === 'shell' || !log) return {}
  const contextUsed = plain(log).length
  const contextPercent = Math.min(100, Math.round((100 * contextUsed) / CONTEXT_LIMIT))
  return { model: SCRIPTED_MODEL, contextPercent, contextLabel: `${(contextUsed / 1000).toFixed(1)}K` }
}

const LISTED_SESSIONS = 150

/** As many as one message of a direct channel holds: what runs or is pinned, then the newest. */
export function listedSessions(terminals: Terminals): TerminalRecord[] {
  const rank = ({ status, pinned }: TerminalRecord) => (status === 'running' || pinned ? 0 : 1)
  return terminals
    .all()
    .toSorted((a, b) => rank(a) - rank(b) || b.createdAt - a.createdAt)
    .slice(0, LISTED_SESSIONS)
}

export function toReportedSession(terminals: Terminals, session: TerminalRecord): ReportedSession {
  const { id, companyId, holderId, log, turns, ...reported } = session
  return {
    ...reported,
    origin: isHumanTerminalSession(session.name) ? 'human' : 'agent',
    attached: terminals.attachedTo(session),
    workdir: shownPath(session.workdir),
    worktreeRel: session.branch && session.workdir,
    lastLine: lastLineOf(terminals.outputOf(session)),
    ...toolFigures(session),
  }
}

export const localSessionsOf = ({ db }: App, { holderId }: Terminals): LocalToolSession[] =>
  db.localToolSessions.by('holder', holderId).map(({ companyId: _, holderId: __, ...session }) => session)

/** A message of a direct channel holds 256 KiB, and a log comes in three forms. */
const LOG_FORM_BYTES = 80 * 1024

/** The end of a text that is too long for its message, from the next `start` on. */
function newestPart(text: string, start: string): string {
  const bytes = Buffer.byteLength(JSON.stringify(text))
  if (bytes <= LOG_FORM_BYTES) return text
  const part = text.slice(-Math.floor((text.length * LOG_FORM_BYTES) / bytes))
  const from = part.indexOf(start)
  return newestPart(from < 0 || from === part.length - 1 ? part.slice(1) : part.slice(from + 1), start)
}

export function toSessionLog(terminals: Terminals, session: TerminalRecord): SessionLog {
  const output = terminals.outputOf(session)
  const conversation = session.turns.map(({ from, text }) => `## ${from}\n\n${text}\n`).join('\n')
  return {
    content: newestPart(plain(output), '\n'),
    ansiContent: newestPart(output, '\n'),
    markdownContent: newestPart(conversation, '\n## ') || undefined,
  }
}

const URGENCY = { waiting_approval: 0, working: 1, idle: 2 }

/** The AI tools at work in the terminal: those that wait first, then those that run, then the newest. */
export function activityOf(terminals: Terminals): AiSessionItem[] {
  const rank = ({ status, activityState }: TerminalRecord) => (status === 'running' ? URGENCY[activityState] : 3)
  return terminals
    .all()
    .filter(({ name, cli, archived }) => cli !== 'shell' && !archived && !name.startsWith('xe-login-'))
    .toSorted((a, b) => rank(a) - rank(b) || b.createdAt - a.createdAt)
    .map((session) => {
      const { name, title, cli, status, activityState, createdAt, finishedAt } = session
      return {
        id: name,
        title,
        tool: cli,
        status,
        activityState,
        createdAt,
        updatedAt: finishedAt,
        sessionName: name,
        source: 'tmux',
        openTarget: 'terminal',
        canQuickRespond: status === 'running',
        lastLine: lastLineOf(terminals.outputOf(session)),
        ...toolFigures(session),
      }
    })
}
