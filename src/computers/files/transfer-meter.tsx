import { formatByteSize } from '@/core/format/bytes'
import { inReadersWords } from '@/core/format/computer-words'
import type { TransferProgress } from '@/core/stores/file-transfers'
import { ProgressBar } from '@/ui/progress-bar'
import './transfer-meter.css'

export function TransferMeter({ title, progress }: { title: string; progress: TransferProgress }) {
  const { badge, hint, transferredBytes, totalBytes, percent } = progress
  const sizes = `${formatByteSize(transferredBytes)} / ${formatByteSize(totalBytes)}`
  return (
    <div className="kv-transfer">
      <span className="kv-cut">{`${title} · ${inReadersWords(badge)}`}</span>
      <span>{totalBytes > 0 ? `${sizes} (${percent}%)` : `${percent}%`}</span>
      <ProgressBar percent={percent} tone="blue" label={title} />
      {hint && <small>{hint}</small>}
    </div>
  )
}
