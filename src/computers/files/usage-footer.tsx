import { formatByteSize as size } from '@/core/format/bytes'
import { shareOf } from './transfer'
import type { WorkspaceFilesState } from './workspace-files'

export function UsageFooter({ listing, policy }: Pick<WorkspaceFilesState, 'listing' | 'policy'>) {
  const { quotaUsedBytes: used = 0, quotaLimitBytes: limit = 0, diskFreeBytes: free = 0 } = listing ?? {}
  return (
    <footer>
      {limit > 0 && (
        <span>{`工作区配额：${size(used)} / ${size(limit)} (${Math.round(100 * shareOf(used, limit))}%)`}</span>
      )}
      {free > 0 && <span>电脑剩余空间：{size(free)}</span>}
      {policy && (
        <span>
          安全中转单文件上限：{size(policy.maxRelayFileBytes)} · 本月已用 {size(policy.monthlyRelayUsedBytes)} /{' '}
          {size(policy.monthlyRelayQuotaBytes)}
        </span>
      )}
    </footer>
  )
}
