import { rememberRecent } from './recent'
import { loadJobs, useAnswer } from './use-answer'
import type { Code } from './workers/highlighter.worker'

/** Its markup is replaced with every piece that arrives. */
const LONGEST_GROWING_CODE = 4000

const recentMarkup = rememberRecent<string>(200_000)

/** The code's beginning as escaped markup with colours, and the rest that has none, or none yet. */
export function useHighlighter({ lang, code, growing }: Code, wanted: boolean): { markup: string; rest: string } {
  const key = `${growing} ${lang}\n${code}`
  const known = !wanted || (growing && code.length > LONGEST_GROWING_CODE) ? '' : recentMarkup.recall(key)
  const newest = useAnswer(known === undefined ? key : null, async () => {
    const markup = (await (await loadJobs()).highlight({ lang, code, growing })) ?? ''
    return { code, markup: growing ? markup : recentMarkup.keep(key, markup) }
  })
  const coloured = known === undefined ? newest?.answer : { code, markup: known }
  return coloured?.markup && code.startsWith(coloured.code)
    ? { markup: coloured.markup, rest: code.slice(coloured.code.length) }
    : { markup: '', rest: code }
}
