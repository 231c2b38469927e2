import { clamp } from '@/core/rules/values'
import { joinClassNames } from './class-names'

interface ProgressBarProps {
  percent?: number
  /** Without a tone it only measures; with one it judges against a limit. */
  tone?: 'blue' | 'green' | 'amber' | 'red'
  /** For a bar that has no figure beside it. */
  label?: string
  className?: string
}

export function ProgressBar({ percent, tone, label, className }: ProgressBarProps) {
  const filled = clamp(percent || 0, 0, 100)
  const meaning = label && { role: 'progressbar', 'aria-label': label, 'aria-valuenow': Math.round(filled) }
  return (
    <span className={joinClassNames('kv-progress', className)} {...meaning}>
      <i className={tone && `kv-tone-${tone}`} style={{ width: `${filled}%` }} />
    </span>
  )
}
