import type { ComponentRelease } from '@/core/api/platform/components'
import { formatArchiveSize } from '@/core/format/bytes'
import { dotted } from '@/core/rules/lists'
import { acceptedClients } from '@/core/rules/platform/components'
import { safeHref } from '@/core/text/safe-href'
import { Badge } from '@/ui/badge'
import { MoreMenu } from '@/ui/console/more-menu'
import { Pill } from '@/ui/console/pill'
import { PlatformAdminApi } from '../api'
import { formatDateTime } from '../shared/labels'
import { lines, muted, RecordTable } from '../shared/records'
import { keyName, ReleaseStatusLabels, releaseInstallCounts, stableBlocker } from './component-status'
import type { ComponentTabProps } from './tab-props'

const status = ({ status, withdrawnReason }: ComponentRelease) =>
  lines(
    <Pill tone={ReleaseStatusLabels[status].tone}>{ReleaseStatusLabels[status].label}</Pill>,
    withdrawnReason && `撤回原因：${withdrawnReason}`,
  )

const signature = ({ notarized, keyId, teamId }: ComponentRelease) =>
  lines(
    <>✓ 清单 · {notarized ? '✓ 公证' : <Badge tone="amber">未公证</Badge>}</>,
    <code title={keyId}>{keyName(keyId)}</code>,
    `团队 ${teamId}`,
  )

function toolContract({ contract: { kept, issues } }: ComponentRelease) {
  if (!kept) return lines(<Badge tone="amber">快照未收入</Badge>, '用 sync-contract 把这个版本的快照收入主仓')
  return issues.length > 0 ? lines(<Badge tone="amber">与登记表不一致</Badge>, issues[0]) : '✓ 与登记表一致'
}

export function ComponentReleasesTable({ id, detail, open, act }: ComponentTabProps) {
  function menuOf(release: ComponentRelease) {
    const { version, platform, arch, manifestUrl } = release
    const disabled = release.status === 'withdrawn'
    const blocker = stableBlocker(release, detail.compat)
    const makeStable = () =>
      act(
        () => PlatformAdminApi.setReleaseStatus(id, version, { platform, arch, status: 'stable' }),
        `${version} 已标为正式。`,
        {
          title: `把 ${version} 标为正式？`,
          body: '只改状态，不推给任何电脑。之前的正式版不受影响。',
          okText: '标为正式',
          danger: false,
        },
      )
    return (
      <MoreMenu
        label={`${version}（${platform} / ${arch}）的操作`}
        title={`${version} · ${platform} / ${arch}`}
        items={[
          { label: '发布到电脑…', disabled, onSelect: () => open({ kind: 'publish', release }) },
          { label: '标为正式', disabled: blocker !== null, hint: blocker ?? undefined, onSelect: makeStable },
          {
            label: '新增兼容行…',
            disabled,
            onSelect: () => open({ kind: 'compat', prefill: { componentVersion: version, platform } }),
          },
          { label: '打开发布清单', onSelect: () => window.open(safeHref(manifestUrl), '_blank', 'noopener') },
          '-',
          { label: '撤回…', danger: true, disabled, onSelect: () => open({ kind: 'withdraw', release }) },
        ]}
      />
    )
  }

  function counts(release: ComponentRelease) {
    const { installed, targeted } = releaseInstallCounts(release, detail.computers)
    return `${installed} 已装 · ${targeted} 指定`
  }

  return (
    <RecordTable
      label="版本"
      rows={detail.releases}
      rowKey={({ version, platform, arch }) => dotted(version, platform, arch)}
      empty="还没有登记任何版本。上传一个签名过的版本后，点「登记新版本」。"
      columns={[
        {
          key: 'version',
          head: '版本',
          cell: (row) =>
            lines(
              <b>{row.version}</b>,
              dotted(row.platform, row.arch, formatArchiveSize(row.archiveSize)),
              `登记于 ${formatDateTime(row.registeredAt)}`,
            ),
        },
        { key: 'status', head: '状态', width: '16%', cell: status },
        { key: 'signature', head: '签名', cell: signature },
        { key: 'contract', head: '工具合约', cell: toolContract },
        {
          key: 'compat',
          head: '已登记的兼容版本',
          phoneLabel: '兼容版本',
          cell: (row) => acceptedClients(detail.compat, row).join('、') || muted('没有兼容行'),
        },
        { key: 'computers', head: '电脑', cell: counts },
        { key: 'menu', cell: menuOf },
      ]}
    />
  )
}
