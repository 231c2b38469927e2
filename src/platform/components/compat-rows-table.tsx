import type { CompatRow, UncoveredCombination } from '@/core/api/platform/components'
import { dotted } from '@/core/rules/lists'
import { safeHref } from '@/core/text/safe-href'
import { Toolbar } from '@/ui/page/page-head'
import { PlatformAdminApi } from '../api'
import { formatDateTime } from '../shared/labels'
import { lines, RecordTable } from '../shared/records'
import { SmallButton } from '../shared/widgets'
import type { ComponentTabProps } from './tab-props'

export function CompatRowsTable({ id, detail, open, act }: ComponentTabProps) {
  const remove = ({ componentVersion, platform, clientVersion }: CompatRow) =>
    act(() => PlatformAdminApi.removeCompat(id, componentVersion, platform, clientVersion), '兼容行已删除。', {
      title: `删除 ${componentVersion} × ${clientVersion} 的兼容行？`,
      body: '删除后，这个组合不再被认为兼容；正在用这个组合的电脑下次上报时会显示不兼容。',
      okText: '删除',
    })

  function remedy({ componentVersion, platform, clientVersion }: UncoveredCombination) {
    if (!componentVersion) return null
    const isUsable = detail.releases.some(
      (each) => each.version === componentVersion && each.platform === platform && each.status !== 'withdrawn',
    )
    if (!isUsable)
      return <span className="kv-secondary">此平台没有该组件版本的可用构建，请核对登记或改用已验收版本。</span>
    return (
      <SmallButton onClick={() => open({ kind: 'compat', prefill: { componentVersion, platform, clientVersion } })}>
        为它新增兼容行
      </SmallButton>
    )
  }

  return (
    <>
      <Toolbar end={<SmallButton onClick={() => open({ kind: 'compat' })}>新增兼容行</SmallButton>}>
        <p className="kv-hint">兼容行 = 组件版本 × 官方软件版本，每条都要附验收证据。这里有了数据以后，以这里为准。</p>
      </Toolbar>
      {detail.uncoveredClientVersions.length > 0 && (
        <div className="kv-note kv-note-warn">
          <b>电脑上报的组合缺少兼容记录</b>
          {detail.uncoveredClientVersions.map((each) => (
            <div
              key={dotted(each.componentVersion, each.platform, each.clientVersion)}
              className="mt-1 flex flex-wrap items-center gap-2"
            >
              {`${each.componentVersion ? `已装组件 ${each.componentVersion}` : '组件尚未安装'} × 官方软件 ${each.clientVersion}（${each.platform}）· ${each.computers} 台`}
              {remedy(each)}
            </div>
          ))}
        </div>
      )}
      <RecordTable
        label="兼容行"
        rows={detail.compat}
        rowKey={(row) => dotted(row.componentVersion, row.platform, row.clientVersion)}
        empty="还没有兼容行。已登记的组件版本需要对应平台和官方软件版本的验收记录。未登记的旧版按能力目录核对。"
        columns={[
          { key: 'version', head: '组件版本', cell: (row) => <b>{row.componentVersion}</b> },
          { key: 'client', head: '官方软件', cell: (row) => row.clientVersion },
          { key: 'platform', head: '平台', cell: (row) => row.platform },
          {
            key: 'evidence',
            head: '验收证据',
            cell: (row) =>
              lines(
                <a className="kv-link" href={safeHref(row.evidenceUrl)} target="_blank" rel="noopener noreferrer">
                  打开
                </a>,
                row.evidenceUrl,
              ),
          },
          { key: 'added', head: '登记', cell: (row) => lines(row.createdBy, formatDateTime(row.createdAt)) },
          {
            key: 'remove',
            cell: (row) => (
              <SmallButton variant="ghost-danger" onClick={() => remove(row)}>
                删除
              </SmallButton>
            ),
          },
        ]}
      />
    </>
  )
}
