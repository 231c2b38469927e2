import { useMemo } from 'react'
import { versionLineDiff } from '@/core/text/line-diff'
import { DiffLines } from '../diff/diff-lines'

export function TextDiffSection({ before, after, label }: { before: string; after: string; label: string }) {
  const diff = useMemo(() => versionLineDiff(before, after), [before, after])
  return (
    <section aria-label={label} className="kv-field">
      <p className="kv-hint">{'− 删除\u3000+ 新增；完整内容可滚动查看。'}</p>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it */}
      <div className="kv-diff kv-diff-code" tabIndex={0}>
        <DiffLines diff={diff} />
      </div>
    </section>
  )
}
