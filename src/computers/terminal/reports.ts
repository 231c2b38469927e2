import type { TerminalGitState, TerminalReport } from '@/core/api/computers/terminal-wire'
import { isRecord, isString, parseJsonRecord, stringOrEmpty } from '@/core/rules/values'

const textOrNone = (value: unknown) => (isString(value) && value ? value : undefined)

/** Records that have all of these texts; nothing when it is no list. */
function listOf<Item>(value: unknown, ...texts: string[]): Item[] | undefined {
  if (!Array.isArray(value)) return undefined
  return value.filter((item) => isRecord(item) && texts.every((name) => isString(item[name])))
}

/** Nothing for a text that the panel doesn't know, or that lacks what it needs. */
export function readReport(text: string): TerminalReport | null {
  const sent = parseJsonRecord(text) ?? {}
  const { type } = sent
  const sessionName = textOrNone(sent.sessionName)
  switch (type) {
    case 'ready':
      return {
        type,
        workdir: textOrNone(sent.workdir),
        slotIsolated: typeof sent.slotIsolated === 'boolean' ? sent.slotIsolated : undefined,
      }
    case 'sessions':
      return {
        type,
        sessions: listOf(sent.sessions, 'name'),
        localSessions: listOf(sent.localSessions, 'id', 'tool', 'title'),
        clis: listOf(sent.clis, 'id'),
      }
    case 'git_info':
      return {
        type,
        sessionName,
        isRepo: Boolean(sent.isRepo),
        branch: textOrNone(sent.branch),
        files: listOf<TerminalGitState['files'][number]>(sent.files, 'status', 'path') ?? [],
        diffStat: stringOrEmpty(sent.diffStat),
        diffPreview: stringOrEmpty(sent.diffPreview),
        worktreeRel: textOrNone(sent.worktreeRel),
      }
    case 'session_log': {
      const log = {
        content: stringOrEmpty(sent.content),
        ansiContent: textOrNone(sent.ansiContent),
        markdownContent: textOrNone(sent.markdownContent),
      }
      return sessionName ? { type, sessionName, ...log } : null
    }
    case 'session_created':
    case 'session_ended':
      return sessionName ? { type, sessionName } : null
    case 'error':
      return isString(sent.message) ? { type, message: sent.message } : null
    default:
      return null
  }
}
