import type { ApiMessage } from '../api/chat/messages'
import { lookUp } from '../rules/values'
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
