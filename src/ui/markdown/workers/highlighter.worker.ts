import highlighter from 'highlight.js/lib/common'
import { serveJobs } from './protocol'

// Guessing a language highlights in every language there is.
const GUESSING_SAMPLE = 600
/** The page has to lay out what comes back. */
const MOST_SPANS = 2500

export interface Code {
  lang: string
  code: string
  growing: boolean
}

serveJobs(({ lang, code, growing }: Code) => {
  const guess = () => (growing ? undefined : highlighter.highlightAuto(code.slice(0, GUESSING_SAMPLE)).language)
  const language = highlighter.getLanguage(lang) ? lang : guess()
  if (!language) return null
  const markup = highlighter.highlight(code, { language, ignoreIllegals: true }).value
  return markup.split('<span').length > MOST_SPANS ? null : markup
})
