import type { Participant } from '@/core/chat/participant'
import { stripInvisible } from '@/core/text/invisible'
import { EVERYONE_ID } from './field/content'

const MENTION_QUERY_MAX = 30
const MENTION_LIST_LIMIT = 7

/** From the "@" at `start` to the caret at `end`. */
export interface MentionQuery {
  start: number
  end: number
  query: string
}

export type MentionCandidate = { kind: 'all' } | { kind: 'participant'; participant: Participant }

const lastWord = (text: string) => stripInvisible(text.slice(-200)).split(/\s/).at(-1) ?? ''

/** Whether an "@" that follows this text would be glued to a word. */
export const needsBlank = (before: string) => lastWord(before) !== ''

/** `chained` also accepts an "@" right after another mention. */
export function detectMentionQuery(text: string, caret: number, chained = true): MentionQuery | null {
  const start = text.slice(0, caret).lastIndexOf('@')
  if (start < 0) return null
  const query = stripInvisible(text.slice(start + 1, caret))
  if (query.length > MENTION_QUERY_MAX || /\s/.test(query)) return null
  const word = lastWord(text.slice(0, start))
  const opens = !word || (chained && /@[A-Za-z][\w-]*$/.test(word))
  return opens ? { start, end: caret, query } : null
}

export function mentionCandidates(members: readonly Participant[], typed: string): MentionCandidate[] {
  const query = typed.toLowerCase()
  const everyone: MentionCandidate[] = members.length && EVERYONE_ID.startsWith(query) ? [{ kind: 'all' }] : []
  const matching = members
    .filter(({ id, name }) => id.toLowerCase().includes(query) || name.toLowerCase().includes(query))
    .map((participant): MentionCandidate => ({ kind: 'participant', participant }))
  return [...everyone, ...matching].slice(0, MENTION_LIST_LIMIT)
}

export const candidateId = (candidate: MentionCandidate) =>
  candidate.kind === 'all' ? EVERYONE_ID : candidate.participant.id

/** The edit that puts a mention in place of its query, with one blank on either side. */
export function insertMention(text: string, { start, end }: MentionQuery, id: string) {
  const blanksAfter = /^(?: +$| ?)/.exec(text.slice(end))?.[0] ?? ''
  const lead = needsBlank(text.slice(0, start)) ? ' ' : ''
  return { start, end: end + blanksAfter.length, text: `${lead}@${id} ` }
}
