import type { DiffLine } from '@/core/api/knowledge/knowledge'
import './diff.css'

const MARKERS = { same: ' ', del: '−', add: '+' }
const ELEMENTS = { same: 'span', del: 'del', add: 'ins' } as const

export function DiffLineRow({ op, text }: DiffLine) {
  const Text = ELEMENTS[op]
  return (
    <div className="kv-diff-line" data-op={op}>
      <i>{MARKERS[op]}</i>
      <Text>{text || ' '}</Text>
    </div>
  )
}

export const DiffLines = ({ diff }: { diff: readonly DiffLine[] }) =>
  diff.map((line, index) => <DiffLineRow key={index} {...line} />)
