// A card's title, description and comments: plain text with mentions and the ids of other records.
import type { ApiParticipant } from '../../api/company/participants'

type Mentionable = Pick<ApiParticipant, 'id' | 'name' | 'departedAt'>
type Reference = 'document' | 'board' | 'card' | 'calendar'

export type CardTextToken =
  | { kind: 'text'; value: string }
  | { kind: 'mention'; id: string; label: string; known: boolean }
  | { kind: Reference; id: string }

const STARTS = /(?<!\w)doc_|(?<![\w-])(?:board|card)-|(?<![a-z\d-])ce-|(?<![\w@])@/gi
const REFERENCES: [Reference, form: RegExp, forbiddenAfter: RegExp][] = [
  ['document', /^doc_[a-z\d]+/i, /\w/],
  ['board', /^board(?:-[a-z\d]+)+/i, /[\w-]/],
  ['card', /^card(?:-[a-z\d]+)+/i, /[\w-]/],
  ['calendar', /^ce-[a-z\d-]+/i, /[a-z\d-]/i],
]

function mentionCandidates(participants: readonly Mentionable[]) {
  const tokens = participants
    .filter(({ departedAt }) => !departedAt)
    .flatMap((person) => [person.id, person.name.trim()].filter(Boolean).map((token) => ({ token, person })))
  return {
    // Of two people with one name, the first is meant.
    byToken: new Map(tokens.toReversed().map(({ token, person }) => [token.toLowerCase(), person])),
    // Longest first, so that "@Zhang San" doesn't end at a colleague named Zhang.
    lengths: [...new Set(tokens.map(({ token }) => token.length))].sort((a, b) => b - a),
  }
}

function mentionAt(
  rest: string,
  { byToken, lengths }: ReturnType<typeof mentionCandidates>,
): [CardTextToken, number] | undefined {
  for (const length of lengths) {
    const named = byToken.get(rest.slice(1, length + 1).toLowerCase())
    if (named && !/[\w-]/.test(rest.charAt(length + 1)))
      return [{ kind: 'mention', id: named.id, label: named.name, known: true }, length + 1]
  }
  const id = /^@([a-z\d][\w-]{0,63})/i.exec(rest)?.[1]?.toLowerCase()
  return id ? [{ kind: 'mention', id, label: id, known: false }, id.length + 1] : undefined
}

function referenceAt(rest: string): [CardTextToken, number] | undefined {
  for (const [kind, form, forbiddenAfter] of REFERENCES) {
    const id = form.exec(rest)?.[0]
    if (id && !forbiddenAfter.test(rest.charAt(id.length))) return [{ kind, id }, id.length]
  }
}

export function cardTextTokens(text: string, participants: readonly Mentionable[]): CardTextToken[] {
  const tokens: CardTextToken[] = []
  let done = 0
  const candidates = mentionCandidates(text.includes('@') ? participants : [])
  for (const { index, 0: start } of text.matchAll(STARTS)) {
    if (index < done) continue
    const match = start === '@' ? mentionAt(text.slice(index), candidates) : referenceAt(text.slice(index))
    if (!match) continue
    if (index > done) tokens.push({ kind: 'text', value: text.slice(done, index) })
    tokens.push(match[0])
    done = index + match[1]
  }
  return done < text.length ? [...tokens, { kind: 'text', value: text.slice(done) }] : tokens
}

export const hasReferenceTokens = (text: string) =>
  cardTextTokens(text, []).some(({ kind }) => kind !== 'text' && kind !== 'mention')

export const mentionedIds = (text: string, participants: readonly Mentionable[]) => [
  ...new Set(
    cardTextTokens(text, participants).flatMap((each) => (each.kind === 'mention' && each.known ? each.id : [])),
  ),
]

/** The "@query" that ends at the caret. */
export function mentionQueryAt(text: string, caret: number): { start: number; query: string } | null {
  const match = /(?<=^|[\s([])@([\w-]*)$/.exec(text.slice(0, caret))
  return match && { start: match.index, query: match[1] ?? '' }
}
