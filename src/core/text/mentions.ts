import type { ApiMessage } from '../api/chat/messages'
import { collapseSpaces, lookUp } from '../rules/values'
import { EMOTICON_SHORTCODE_PATTERN } from './emoticons'

/** An "@" glued to a word is an e-mail address, unless that word is itself a mention. Captures the id. */
export const MENTION_PATTERN = /@(?<=(?:^|\W|@[A-Za-z][\w-]{0,30})@)([A-Za-z][\w-]*)/g

export const MENTION_OR_EMOTICON_PATTERN = new RegExp(
  `${MENTION_PATTERN.source}|${EMOTICON_SHORTCODE_PATTERN.source}`,
  'gi',
)

export function mentionIdsToNames(text: string, byId: Record<string, { name: string }>): string {
  return text.replace(MENTION_PATTERN, (mention, id: string) =>
    id === 'all' ? mention : `@${lookUp(byId, id)?.name ?? id}`,
  )
}

/** What a search goes by, once ids are names. The body of a notice holds data, and a poll asks its question. */
export const searchedText = ({ kind, body, poll }: Pick<ApiMessage, 'kind' | 'body' | 'poll'>) =>
  kind === 'system' ? '' : (poll?.question ?? body)

/** A message text as a search result shows it. */
const plainPreviewText = (text: string) =>
  text
    .replace(/\[@([^[\]]+)\]/g, '@$1')
    .replaceAll('**', '')
    .replace(/`([^`]+)`/g, '$1')

/** A preview's heading may follow its author's name, so only a single "#" must begin a line. */
const MARKS = /```(?:[\w+.#-]+$)?|^> ?|^# |(?<!\S)#{2,6} |^\|[ |:-]*$|~~/gm
const LINK = /!?\[([^[\]]*)\]\([^()\s]*\)/g
/** Like the heading, a preview's table may follow its author's name. */
const TABLE_ROW = /^([^|\n]*[:：] ?)?\| ?(.*)/gm

/**
 * The beginning of a message as one line, for previews and quotations. Only marks go that can be nothing else:
 * unlike `markdownExcerpt` it keeps code, "#12", "file_name" and the emoticon "(*)".
 */
export function plainLine(text: string): string {
  const unmarked = text
    .replace(/<br ?\/?>/gi, ' ')
    .replace(MARKS, '')
    .replace(TABLE_ROW, (_, lead = '', cells: string) => lead + cells.replaceAll('|', ' '))
    .replace(LINK, '$1')
  return collapseSpaces(plainPreviewText(unmarked))
}
