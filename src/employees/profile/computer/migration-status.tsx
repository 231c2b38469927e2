import type { ComputerMigration } from '@/core/api/employees/self-serve'
import { migrationProgressLines } from '@/core/format/migration-progress'
import { useTranslate } from '@/core/i18n'
import {
  canRetryMigrationHere,
  isMigrationActive,
  migrationErrorText,
  migrationStatusKey,
  migrationTone,
  migrationWaitingKey,
} from '@/core/rules/employees/migration'
import { dotted } from '@/core/rules/lists'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import type { MigrationActions } from '@/ui/computer-migration'
import { Failure, Hint } from '../../parts'

interface MigrationStatusProps {
  view: ComputerMigration
  targetName: string
  actions: MigrationActions
  compact?: boolean
}

export function MigrationStatusBlock({
  view,
  targetName: name,
  actions: { busy, error, cancel, retry },
  compact,
}: MigrationStatusProps) {
  const t = useTranslate()
  const { status, asideCount = 0 } = view
  const active = isMigrationActive(view)
  const waiting = active && migrationWaitingKey(view.waitingFor)
  const reason = status === 'failed' && migrationErrorText(t, view)
  const notes = [t('cm.holdNote'), t('cm.keepNote')]
  return (
    <div role="status" className="kv-staff-stack">
      <p className="kv-staff-line justify-between">
        <b className="kv-row-title">{t('cm.title', { name })}</b>
        <Badge tone={migrationTone(status)} dot>
          {t(migrationStatusKey(status))}
        </Badge>
      </p>
      <Hint>{dotted(...migrationProgressLines(t, view))}</Hint>
      {waiting && <p className="kv-text-amber">{t(waiting)}</p>}
      {reason && <p className="kv-text-red">{t('cm.failed', { reason })}</p>}
      {(status === 'failed' || status === 'cancelled') && <Hint>{t(`cm.${status}Stay`)}</Hint>}
      {status === 'completed' && (
        <p>
          {t('cm.done', { name })} {asideCount > 0 && t('cm.aside', { n: asideCount })}
        </p>
      )}
      {active &&
        (compact ? (
          <Hint>{dotted(...notes)}</Hint>
        ) : (
          <ul className="kv-staff-points">
            {notes.map((note) => (
              <li key={note}>{note}</li>
            ))}
          </ul>
        ))}
      <Failure error={error} />
      <div className="kv-actions empty:hidden">
        {view.cancellable && (
          <Button size="small" busy={busy !== null} onClick={cancel}>
            {t(busy === 'cancel' ? 'cm.cancelling' : 'cm.cancel')}
          </Button>
        )}
        {canRetryMigrationHere(view, 'company') && (
          <Button size="small" busy={busy !== null} onClick={retry}>
            {t(busy === 'retry' ? 'cm.retrying' : 'cm.retry')}
          </Button>
        )}
      </div>
    </div>
  )
}
