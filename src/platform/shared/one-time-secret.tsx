import { type ReactNode, useMemo } from 'react'
import { pad2 } from '@/core/format/time'
import { useSecondsLeft } from '@/core/format/use-time'
import { Button } from '@/ui/button'
import { useCopy } from '@/ui/use-copy'
import { formatDateTime } from './labels'

interface OneTimeSecretProps {
  title: string
  value: string
  expiresAt?: string
  expiresInSeconds?: number
  hint?: ReactNode
  onDone?(): void
}

export function OneTimeSecretDialog({ title, value, expiresAt, expiresInSeconds, hint, onDone }: OneTimeSecretProps) {
  const { taken, copy } = useCopy(value)
  // Counted from the time of receipt: a tab in the background skips ticks.
  const end = useMemo(
    () => (value && expiresInSeconds !== undefined ? Date.now() + expiresInSeconds * 1000 : null),
    [value, expiresInSeconds],
  )
  const left = Math.min(useSecondsLeft(end) ?? 0, expiresInSeconds ?? 0)

  return (
    <section aria-label={title} className="kv-note kv-note-warn kv-secret" data-unsaved={!taken || undefined}>
      <h3>{title}</h3>
      <p role="status">只显示这一次：现在复制并按交付流程交给对方，关闭后无法再查看，只能重新签发。</p>
      <code>{value}</code>
      <div className="kv-actions">
        <Button variant="primary" onClick={copy}>
          {taken ? '已复制' : '复制'}
        </Button>
        {onDone && <Button onClick={onDone}>我已保存，关闭</Button>}
      </div>
      <p className="kv-secondary">
        {end !== null && `剩余有效时间 ${Math.floor(left / 60)} 分 ${pad2(left % 60)} 秒。`}
        {expiresAt && `有效期至 ${formatDateTime(expiresAt)}。`}
        {hint}
      </p>
    </section>
  )
}
