import { translateSaid } from '../i18n'

/** A work computer and its relay word what they answer in Chinese. A text that the catalogue lacks stays as it came. */
export function inReadersWords(said: string): string {
  const [, text = said, status = ''] = /^(.*?)( \(\d{3}\))?$/s.exec(said) ?? []
  return translateSaid('computerSays.', text) + status
}
