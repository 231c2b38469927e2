import { useMemo } from 'react'
import type { DiffLine } from '@/core/api/knowledge/knowledge'
import { useTranslate } from '@/core/i18n'
import { foldDiffContext, lineDiff } from '@/core/text/line-diff'
import { DiffLineRow, DiffLines } from './diff-lines'

/** Two versions of a text, with every line. */
export function VersionDiffView({ before, after }: { before: string; after: string }) {
  const t = useTranslate()
  const diff = useMemo(() => lineDiff(before, after), [before, after])
  if (diff.every(({ op }) => op === 'same')) return <p className="kv-hint">{t('dk.noDiff')}</p>
  return (
    <div className="kv-diff">
      <DiffLines diff={diff} />
    </div>
  )
}

/** A diff that the server made, with the unchanged stretches folded. */
export function TextDiffView({ diff, context }: { diff: readonly DiffLine[]; context?: number }) {
  const t = useTranslate()
  const rows = foldDiffContext(diff, context)
  if (rows.length === 0) return null
  return (
    <div className="kv-diff kv-diff-folded">
      {rows.map((row, index) =>
        row.kind === 'line' ? (
          <DiffLineRow key={index} {...row} />
        ) : (
          <p key={index}>{t('wm.card.fold', { n: row.count })}</p>
        ),
      )}
    </div>
  )
}
