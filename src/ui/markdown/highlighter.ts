import type { HLJSApi } from 'highlight.js'
import { useEffect, useState } from 'react'
import { loadOnce } from '@/core/once'
import { rememberRecent } from './recent'

// Highlighting blocks the page, and guessing a language highlights in every language there is.
const LONGEST_CODE = 30_000
const LONGEST_GROWING_CODE = 4000
const GUESSING_SAMPLE = 600

let loaded: HLJSApi | null = null

export const loadHighlighter = loadOnce(async () => {
  loaded = (await import('highlight.js/lib/common')).default
  return loaded
})

export function useHighlighter(): HLJSApi | null {
  const [highlighter, setHighlighter] = useState(loaded)
  // Code reads well enough without colours.
  useEffect(() => void loadHighlighter().then(setHighlighter, () => {}), [])
  return highlighter
}

const recentMarkup = rememberRecent<string>(200_000)

/** The code as escaped markup with colours; empty where it is better left plain. */
export function highlight(highlighter: HLJSApi, lang: string, code: string, growing: boolean): string {
  if (code.length > (growing ? LONGEST_GROWING_CODE : LONGEST_CODE)) return ''
  const named = highlighter.getLanguage(lang) && lang
  const colour = (language?: string) =>
    language ? highlighter.highlight(code, { language, ignoreIllegals: true }).value : ''
  try {
    if (growing) return colour(named)
    return recentMarkup(`${lang}\n${code}`, () =>
      colour(named || highlighter.highlightAuto(code.slice(0, GUESSING_SAMPLE)).language),
    )
  } catch {
    return ''
  }
}
