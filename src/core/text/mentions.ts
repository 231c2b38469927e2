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

/** A message text as a search result shows it. */
export const plainPreviewText = (text: string) =>
  text
    .replace(/\[@([^[\]]+)\]/g, '@$1')
    .replaceAll('**', '')
    .replace(/`([^`]+)`/g, '$1')
