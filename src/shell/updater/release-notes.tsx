import type { ReactNode } from 'react'

const HEADING_MARK = /^#{1,6}\s+/
const BULLET_MARK = /^[-*•]\s+/

/** Headings, bullets and gaps; all else stays plain text, links too. */
export function renderReleaseNotes(notes: string): ReactNode[] {
  return notes.split('\n').map((raw, number) => {
    const line = raw.trimEnd()
    if (HEADING_MARK.test(line)) return <h4 key={number}>{line.replace(HEADING_MARK, '')}</h4>
    return (
      <p key={number} data-bullet={BULLET_MARK.test(line) || undefined}>
        {line.replace(BULLET_MARK, '')}
      </p>
    )
  })
}
