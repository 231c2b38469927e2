import type { WorkDirRow } from '@/core/api/platform/employees'
import { formatBytes } from '@/core/format/bytes'
import { confirmQuestion } from '@/ui/console/confirm'
import { PlatformAdminApi } from '../../api'
import { useAction, useAnswer } from '../../shared/hooks'
import { formatDateTime } from '../../shared/labels'
import { muted, RecordTable } from '../../shared/records'
import { Outcome, SmallButton } from '../../shared/widgets'

function formatMeasuredBytes(bytes: number | undefined, atLeast = false): string {
  const size = formatBytes(bytes)
  return size ? `${atLeast ? '≥ ' : ''}${size}` : '未测量'
}

export function WorkDirsPanel({ agentId }: { agentId: string }) {
  const { data, reload } = useAnswer(PlatformAdminApi.workDirs, agentId)
  const action = useAction()
  const { dirs = [], disk } = data ?? {}
  if (dirs.length === 0 && !disk) return null

  async function release(workItemId: string) {
    const question = `释放工作项 ${workItemId} 的工作目录？员工电脑会删除目录里的全部文件（包括交付物、未推送的代码改动；notes/ 草稿移到员工笔记），不可恢复。`
    if (!(await confirmQuestion(question, { okText: '释放', danger: true }))) return
    await action.run(
      `release:${workItemId}`,
      () => PlatformAdminApi.releaseWorkDir(agentId, workItemId),
      '已请求释放，电脑约 1 分钟内删除。',
    )
    reload()
  }

  const releaseCell = ({ workItemId, releaseRequested }: WorkDirRow) =>
    releaseRequested ? (
      muted('已请求释放')
    ) : (
      <SmallButton disabled={!!action.busy} onClick={() => release(workItemId)}>
        {action.busy === `release:${workItemId}` ? '释放中…' : '释放'}
      </SmallButton>
    )

  return (
    <section className="kv-section kv-ruled">
      <h3 className="kv-row-title">工作目录</h3>
      <Outcome of={action} />
      {disk && (
        <p className={disk.overLimit || disk.lowSpace ? 'kv-error' : 'kv-hint'}>
          {`合计 ${formatMeasuredBytes(disk.bytes, disk.truncated)}（提醒线 ${formatMeasuredBytes(disk.limitBytes)}）；磁盘剩余 ${formatMeasuredBytes(disk.freeBytes)}（低于 ${formatMeasuredBytes(disk.minFreeBytes)} 时新工作排队）`}
        </p>
      )}
      {dirs.length > 0 && (
        <RecordTable
          label="工作目录"
          rows={dirs}
          rowKey={({ workItemId }) => workItemId}
          empty=""
          columns={[
            { key: 'item', head: '工作项', cell: ({ workItemId }) => <code>{workItemId}</code> },
            { key: 'state', head: '状态', cell: ({ state }) => (state === 'retained' ? '工作已结束' : '会话已关闭') },
            {
              key: 'size',
              head: '大小',
              numeric: true,
              cell: (dir) => formatMeasuredBytes(dir.diskBytes, dir.sizeTruncated),
            },
            { key: 'used', head: '最后使用', cell: ({ lastUsedAt }) => formatDateTime(lastUsedAt) },
            { key: 'release', cell: releaseCell },
          ]}
        />
      )}
    </section>
  )
}
