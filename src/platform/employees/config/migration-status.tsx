import { useEffect, useEffectEvent } from 'react'
import type { PlatformComputer, PlatformEmployee } from '@/core/api/platform/fleet'
import { migrationProgressLines } from '@/core/format/migration-progress'
import { dateFormatter } from '@/core/format/time'
import { computerDisplayName } from '@/core/rules/computers/computer-choices'
import {
  canRetryMigrationHere,
  isMigrationActive,
  migrationErrorText,
  migrationStatusKey,
  migrationWaitingKey,
} from '@/core/rules/employees/migration'
import { dotted } from '@/core/rules/lists'
import { useComputerMigrationView, useMigrationActions } from '@/ui/computer-migration'
import { consoleText } from '@/ui/console/console-text'
import { PlatformAdminApi } from '../../api'
import { warning } from '../../shared/records'
import { SmallButton } from '../../shared/widgets'

const PLATFORM_MIGRATION_ACTIONS = { cancel: PlatformAdminApi.cancelMigration, retry: PlatformAdminApi.retryMigration }
const ENTRY_LABELS = { ui: '企业界面发起', steward: '管家发起', platform: '平台发起' }

const beijingMinute = dateFormatter({
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
  timeZone: 'Asia/Shanghai',
})
const migrationUpdatedText = ({ updatedAt }: { updatedAt: string }) => `${beijingMinute(updatedAt, 'zh-CN')}（北京）`

interface MigrationStatusProps {
  agentId: string
  last: NonNullable<PlatformEmployee['lastMigration']>
  computers: PlatformComputer[]
  onChanged(): void
}

export function MigrationStatus({ agentId, last, computers, onChanged }: MigrationStatusProps) {
  const followed = useComputerMigrationView(`platform-migration:${agentId}:${last.id}`, async () => ({
    migration: (await PlatformAdminApi.employeeMigrations(agentId)).migrations[0] ?? null,
  }))
  const actions = useMigrationActions(followed, PLATFORM_MIGRATION_ACTIONS)
  const { view } = followed
  const shown = view ?? last
  const active = isMigrationActive(shown)

  // The employee's record is behind once its move has ended, or another has begun.
  const behind = shown.id !== last.id || active !== isMigrationActive(last)
  const catchUp = useEffectEvent(onChanged)
  useEffect(() => {
    if (behind) catchUp()
  }, [behind])

  const target = computers.find(({ id }) => id === view?.targetComputerId)
  const targetName = target ? computerDisplayName(target) : view?.targetComputerId
  const waitingKey = migrationWaitingKey(view?.waitingFor)
  const failure = migrationErrorText(consoleText, shown) ?? consoleText('cm.err.unknown')
  const retryable = canRetryMigrationHere(view, 'platform')

  return (
    <div role="status" className="kv-note">
      <p>
        {dotted(
          `最近迁移${targetName ? `（到 ${targetName}）` : ''}：${consoleText(migrationStatusKey(shown.status))}`,
          ...(view ? migrationProgressLines(consoleText, view) : []),
          migrationUpdatedText(shown),
          view && ENTRY_LABELS[view.entry ?? 'platform'],
        )}
      </p>
      {active && <p>{waitingKey && warning(consoleText(waitingKey))} 搬完前它暂不接新活；旧电脑上的原件会保留。</p>}
      {shown.status === 'failed' && <p>{warning(`没搬成：${failure.replace(/。$/, '')}。员工仍在旧电脑上。`)}</p>}
      <p>{warning(actions.error ?? followed.error)}</p>
      {(view?.cancellable || retryable) && (
        <div className="kv-actions">
          <SmallButton disabled={!!actions.busy} onClick={retryable ? actions.retry : actions.cancel}>
            {retryable ? (actions.busy ? '重试中…' : '重试迁移') : actions.busy ? '取消中…' : '取消迁移'}
          </SmallButton>
        </div>
      )}
    </div>
  )
}
