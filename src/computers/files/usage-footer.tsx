import { formatByteSize as size } from '@/core/format/bytes'
import { useTranslate } from '@/core/i18n'
import { shareOf } from './transfer'
import type { WorkspaceFilesState } from './workspace-files'

export function UsageFooter({ listing, policy }: Pick<WorkspaceFilesState, 'listing' | 'policy'>) {
  const t = useTranslate()
  const { quotaUsedBytes: used = 0, quotaLimitBytes: limit = 0, diskFreeBytes: free = 0 } = listing ?? {}
  return (
    <footer>
      {limit > 0 && (
        <span>
          {t('files.quota', {
            used: size(used),
            limit: size(limit),
            percent: Math.round(100 * shareOf(used, limit)),
          })}
        </span>
      )}
      {free > 0 && <span>{t('files.diskFree', { size: size(free) })}</span>}
      {policy && (
        <span>
          {t('files.relayUse', {
            size: size(policy.maxRelayFileBytes),
            used: size(policy.monthlyRelayUsedBytes),
            quota: size(policy.monthlyRelayQuotaBytes),
          })}
        </span>
      )}
    </footer>
  )
}
