import type { CompanyBlueprintGrant } from '@/core/api/platform/rollout'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { errorMessage } from '@/core/errors'
import { confirmQuestion } from '@/ui/console/confirm'
import { Select } from '@/ui/forms/select'
import type { Column } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { describeError } from '../shared/error-catalogue'
import { useAction, useAnswer } from '../shared/hooks'
import { formatDateTime } from '../shared/labels'
import { lines, RecordTable } from '../shared/records'
import { LoadState, Outcome, SmallButton, StandingPill, StatusLine } from '../shared/widgets'
import { versionLabel } from './blueprint-groups'
import { GrantCompanyPicker } from './grant-company-picker'

const companyOf = ({ companyId, companyName }: CompanyBlueprintGrant) => companyName ?? companyId

function pinOptions(usable: BlueprintVersion[], pin?: number) {
  const isLost = pin && !usable.some(({ version }) => version === pin)
  return [
    { value: '', label: '跟随最新生效版本' },
    ...usable.map((each) => ({ value: String(each.version), label: `锁定在 ${versionLabel(each)}` })),
    ...(isLost ? [{ value: String(pin), label: `锁定在 v${pin}（已不可用，请改锁）` }] : []),
  ]
}

function pinNotice(company: string, version: number | null, offPin: number): string {
  if (!version) return `${company} 已改为跟随最新生效版本。`
  const others = `该企业有 ${offPin} 名员工不在 v${version}，锁定不会移动他们；需要时到该企业的员工配置里逐个升级或回滚。`
  return `${company} 已锁定在 v${version}。${offPin > 0 ? others : ''}`
}

interface BlueprintGrantsProps {
  blueprint: BlueprintVersion
  usable: BlueprintVersion[]
  canGrant: boolean
}

export function BlueprintGrants({ blueprint: { id, name }, usable, canGrant }: BlueprintGrantsProps) {
  const loaded = useAnswer(PlatformAdminApi.grants, id)
  const { busy, error, notice, setNotice, run } = useAction(errorMessage)
  const grants = loaded.data?.grants

  const change = (work: () => Promise<unknown>, success?: string) =>
    run('change', () => work().then(loaded.reload), success)

  async function revoke(grant: CompanyBlueprintGrant) {
    const question = `收回「${companyOf(grant)}」的「${name}」授权？这家企业不能再交付或升级这个模板；已开通的员工保持运行，授权记录保留。`
    if (await confirmQuestion(question, { okText: '收回授权' }))
      await change(() => PlatformAdminApi.revokeGrant(id, grant.companyId), '已收回授权，已开通员工保持运行。')
  }

  const pin = (grant: CompanyBlueprintGrant, version: number | null) =>
    change(async () => {
      const { employeesOffPin } = await PlatformAdminApi.pinGrant(id, grant.companyId, version).catch((failure) => {
        throw new Error(describeError(failure))
      })
      setNotice(pinNotice(companyOf(grant), version, employeesOffPin))
    })

  const columns: Column<CompanyBlueprintGrant>[] = [
    { key: 'company', head: '企业', cell: (grant) => <b>{companyOf(grant)}</b> },
    { key: 'at', head: '授权时间', cell: ({ grantedAt }) => formatDateTime(grantedAt) },
    {
      key: 'state',
      head: '状态',
      cell: ({ revokedAt }) => (
        <StandingPill tone={revokedAt ? 'gray' : 'green'} label={revokedAt ? '已收回' : '生效'} />
      ),
    },
    {
      key: 'version',
      head: '版本',
      width: 240,
      cell: (grant) =>
        grant.revokedAt
          ? null
          : lines(
              <Select
                ariaLabel={`${companyOf(grant)} 的锁定版本`}
                inputSize="sm"
                value={String(grant.pinnedVersion ?? '')}
                options={pinOptions(usable, grant.pinnedVersion)}
                disabled={!!busy}
                onValueChange={(value) =>
                  Number(value) !== (grant.pinnedVersion ?? 0) && pin(grant, Number(value) || null)
                }
              />,
              grant.pinnedAt && `${formatDateTime(grant.pinnedAt)} 锁定`,
            ),
    },
    {
      key: 'revoke',
      head: '操作',
      cell: (grant) => (
        <SmallButton disabled={!!busy || !!grant.revokedAt} onClick={() => revoke(grant)}>
          收回授权
        </SmallButton>
      ),
    },
  ]

  return (
    <>
      <p className="kv-hint">
        授权覆盖这个模板已发布和以后激活的版本，草稿不能交付。锁定版本后，这家企业的新交付、升级和回滚只能用那一版；不锁定就跟随最新生效版本。改锁和收回授权都不会移动已开通的员工。
      </p>
      <Outcome of={{ error, notice }} />
      <GrantCompanyPicker
        grants={grants ?? []}
        disabled={!!busy || !canGrant || !grants}
        onGrant={(companyId) => change(() => PlatformAdminApi.grant(id, companyId), '企业授权已生效。')}
      />
      {!canGrant && <StatusLine>该模板没有生效版本，暂时不能增加企业授权。</StatusLine>}
      <LoadState of={loaded} loading="正在加载授权…" />
      {grants && (
        <RecordTable
          label="企业授权"
          columns={columns}
          rows={grants}
          rowKey={(grant) => grant.companyId}
          empty="尚未授权给企业。"
        />
      )}
    </>
  )
}
