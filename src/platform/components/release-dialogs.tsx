import { useState } from 'react'
import type { Combination, ComponentDetail, ComponentRelease, WithdrawalPreview } from '@/core/api/platform/components'
import { formatArchiveSize } from '@/core/format/bytes'
import { compareVersions } from '@/core/rules/platform/components'
import { joinClassNames } from '@/ui/class-names'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { AreaField, ChoiceField, TextField } from '@/ui/console/fields'
import { PlatformAdminApi } from '../api'
import { ConsoleForm, SubmitRow } from '../shared/form'
import { useAnswer } from '../shared/hooks'
import { useFields } from '../shared/use-fields'
import { ErrorBanner, LoadState } from '../shared/widgets'
import { describeWithdrawalAction, keyName } from './component-status'
import { componentUpdateOrigin } from './errors'
import type { ComponentDialogProps } from './tab-props'
import { useComponentAction } from './use-component-action'

export function RegisterReleaseDialog({ id, onClose, onDone }: ComponentDialogProps) {
  const { busy, error, run } = useComponentAction()
  const folder = `${componentUpdateOrigin()}/components/${id}/`
  const { fields, field } = useFields(() => ({ manifestUrl: folder, evidenceUrl: '' }))
  const manifestUrl = fields.manifestUrl.trim()

  async function register() {
    const evidenceUrl = fields.evidenceUrl.trim() || undefined
    const { release } = await PlatformAdminApi.registerRelease({ manifestUrl, evidenceUrl })
    const { version, platform, arch, keyId, archiveSize } = release
    onDone(
      `已登记 ${version}（${platform}/${arch}，试用）：签名用 ${keyName(keyId)} 验过，安装包 ${formatArchiveSize(archiveSize)} 已核对。`,
    )
  }

  return (
    <ConsoleDrawer
      title="登记新版本"
      sub="服务端会读取清单和签名、用内置公钥验签，并下载安装包核对。都通过才登记，新版本一律是试用。"
      busy={busy}
      onClose={onClose}
    >
      <ConsoleForm label="登记新版本" busy={busy} onSubmit={() => run(register)}>
        <TextField label="清单地址" required placeholder={`${folder}X.Y.Z/manifest.json`} {...field('manifestUrl')} />
        <TextField
          label="验收证据（选填，标为正式前要有兼容行证据）"
          placeholder="https://…"
          {...field('evidenceUrl')}
        />
        <ErrorBanner error={error} />
        <SubmitRow disabled={!manifestUrl.endsWith('/manifest.json')}>
          {busy ? '正在验签并下载安装包…' : '读取、校验并登记'}
        </SubmitRow>
      </ConsoleForm>
    </ConsoleDrawer>
  )
}

export function WithdrawReleaseDialog({
  id,
  release,
  onClose,
  onDone,
}: ComponentDialogProps & { release: ComponentRelease }) {
  const { version, platform, arch } = release
  const { busy, error, run } = useComponentAction()
  const preview = useAnswer(PlatformAdminApi.withdrawalPreview, id, version, platform, arch)
  const [reason, setReason] = useState('')

  async function withdraw() {
    await PlatformAdminApi.setReleaseStatus(id, version, { platform, arch, status: 'withdrawn', reason: reason.trim() })
    onDone(`${version} 已撤回。`)
  }

  return (
    <ConsoleDrawer
      title={`撤回 ${version}（${platform} / ${arch}）`}
      sub="撤回后只能通过登记新版本恢复发布。"
      busy={busy}
      onClose={onClose}
    >
      <ConsoleForm label="撤回" busy={busy} onSubmit={() => run(withdraw)}>
        <LoadState of={preview} loading="正在核对电脑目标和企业自动更新开关…" />
        {preview.data && <WithdrawalForecast {...preview.data} release={release} />}
        <AreaField
          label="撤回原因"
          required
          rows={3}
          placeholder="例如：启动时崩溃，见 …"
          value={reason}
          onChange={setReason}
        />
        <ErrorBanner error={error} />
        <SubmitRow
          variant="danger"
          disabled={!preview.data || preview.loading || Boolean(preview.error) || !reason.trim()}
        >
          {busy ? '撤回中…' : '撤回这个版本'}
        </SubmitRow>
      </ConsoleForm>
    </ConsoleDrawer>
  )
}

function WithdrawalForecast({
  computers,
  compatibility,
  release: { version, platform },
}: WithdrawalPreview & { release: ComponentRelease }) {
  const { clientVersions, remainingArchitectures, affectedComputers } = compatibility
  const told = computers.filter(({ action }) => action === 'rollback' || action === 'disable').length
  const isLastBuild = clientVersions.length > 0 && remainingArchitectures.length === 0
  return (
    <>
      <div className={joinClassNames('kv-note', told > 0 && 'kv-note-warn')}>
        <b>{told > 0 ? `${told} 台电脑将收到更新指令` : '当前没有电脑会收到更新指令'}</b>
        {computers.map((each) => (
          <p
            key={each.computerId}
          >{`${each.computerName}（${each.companyName}） · ${describeWithdrawalAction(each) ?? ''}`}</p>
        ))}
        {told > 0 && <p>电脑连接后按上述目标处理，执行结果以电脑上报为准。</p>}
      </div>
      <div className={joinClassNames('kv-note', isLastBuild && 'kv-note-warn')}>
        <b>兼容资格</b>
        {isLastBuild ? (
          <>
            <p>{`这是 ${platform} 上 ${version} 的最后一个可用构建。撤回后，仍使用此版本与官方软件 ${clientVersions.join('、')} 的电脑，下次上报时将失去兼容资格。此规则适用于所有架构，也适用于未指定目标或关闭自动更新的电脑。`}</p>
            {affectedComputers.length > 0 && <p>组件安装报告中匹配的电脑（{affectedComputers.length} 台）</p>}
            {affectedComputers.map((each) => (
              <p key={each.computerId}>{`${each.computerName}（${each.companyName}）`}</p>
            ))}
          </>
        ) : (
          <p>
            {clientVersions.length === 0
              ? '这个平台和版本没有已登记的兼容组合。'
              : `同版本仍有 ${remainingArchitectures.join('、')} 构建，${platform} 上已登记的兼容组合继续生效。`}
          </p>
        )}
      </div>
    </>
  )
}

export function AddCompatRowDialog({
  id,
  detail,
  prefill,
  onClose,
  onDone,
}: ComponentDialogProps & { detail: ComponentDetail; prefill?: Partial<Combination> }) {
  const { busy, error, run } = useComponentAction()
  const usable = detail.releases.filter(({ status }) => status !== 'withdrawn')
  const versions = [...new Set(usable.map(({ version }) => version))].sort((a, b) => compareVersions(b, a))
  const { fields, field } = useFields(() => ({
    componentVersion: versions[0] ?? '',
    platform: 'darwin',
    clientVersion: '',
    evidenceUrl: '',
    ...prefill,
  }))
  const clientVersion = fields.clientVersion.trim()
  const evidenceUrl = fields.evidenceUrl.trim()

  async function add() {
    await PlatformAdminApi.addCompat(id, { ...fields, clientVersion, evidenceUrl })
    onDone(`已新增兼容行：${fields.componentVersion} × ${clientVersion}。`)
  }

  return (
    <ConsoleDrawer
      title="新增兼容行"
      sub="组件版本 × 官方软件版本。证据里应包含工具合约比对通过和真机验收记录。"
      busy={busy}
      onClose={onClose}
    >
      {versions.length === 0 ? (
        <p>先登记一个版本。</p>
      ) : (
        <ConsoleForm label="新增兼容行" busy={busy} onSubmit={() => run(add)}>
          <ChoiceField
            label="组件版本"
            choices={versions.map((version) => [version, version])}
            {...field('componentVersion')}
          />
          <TextField label="平台" required {...field('platform')} />
          <TextField label="官方软件版本" required placeholder="如 4.1.15" {...field('clientVersion')} />
          <TextField
            label="验收证据链接"
            required
            placeholder="https://…（审计报告或 TEST_MATRIX 小节）"
            {...field('evidenceUrl')}
          />
          <ErrorBanner error={error} />
          <SubmitRow disabled={!clientVersion || !evidenceUrl.startsWith('https://')}>
            {busy ? '保存中…' : '新增'}
          </SubmitRow>
        </ConsoleForm>
      )}
    </ConsoleDrawer>
  )
}
