import type { ReactNode } from 'react'

const MARKED = /<(code|strong)>(.*?)<\/\1>/gs

/** A catalogue text with `<code>` and `<strong>` in it. Any other tag stays text, so filled-in values are harmless. */
export function MarkupText({ text }: { text: string }): ReactNode {
  const pieces: ReactNode[] = []
  let position = 0
  for (const { 0: whole, 1: tag, 2: words, index } of text.matchAll(MARKED)) {
    const marked =
      tag === 'code' ? (
        <code key={index} className="kv-inline-code">
          {words}
        </code>
      ) : (
        <strong key={index}>{words}</strong>
      )
    pieces.push(text.slice(position, index), marked)
    position = index + whole.length
  }
  return [...pieces, text.slice(position)]
}
