// What stands in the place of a list that is loading, empty or could not be loaded.
import type { ReactNode } from 'react'
import { useTranslate } from '@/core/i18n'
import { Button } from './button'
import { joinClassNames } from './class-names'
import { IconRefresh, IconWarning } from './icons'

export function Skeleton({ rows = 3, height = 44 }: { rows?: number; height?: number }) {
  const t = useTranslate()
  return (
    <div role="status" aria-busy aria-label={t('common.loading')}>
      {[...Array(rows).keys()].map((row) => (
        <div key={row} className="kv-skeleton" style={{ height }} />
      ))}
    </div>
  )
}

interface EmptyStateProps {
  children: ReactNode
  icon?: ReactNode
  hint?: ReactNode
  action?: ReactNode
  className?: string
}

export function EmptyState({ children, icon, hint, action, className }: EmptyStateProps) {
  return (
    <div className={joinClassNames('kv-empty', className)}>
      {icon}
      <div>{children}</div>
      {hint && <small>{hint}</small>}
      {action && <div className="kv-actions">{action}</div>}
    </div>
  )
}

export function LoadFailed({ error, onRetry }: { error: string; onRetry(): void }) {
  const t = useTranslate()
  const retry = (
    <Button size="small" icon={<IconRefresh />} onClick={() => onRetry()}>
      {t('common.retry')}
    </Button>
  )
  return (
    <EmptyState className="kv-failed" icon={<IconWarning />} action={retry}>
      <p role="alert">{t('common.loadFailed', { error })}</p>
    </EmptyState>
  )
}
