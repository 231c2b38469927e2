import type { DirectConnectorTrainerList, FlagValues, PlatformCompanyDetail } from '@/core/api/platform/companies'
import { confirmDialog } from '@/ui/console/confirm'
import { PlatformAdminApi } from '../api'
import { describeError } from '../shared/error-catalogue'
import { flagLabel } from './flag-texts'

/** In the order in which they were made. "default" takes the company's override away. */
export type PendingFlagSettings = Record<string, boolean | 'default'>

export const defaultText = ({ flagDefaults }: PlatformCompanyDetail, key: string) => (flagDefaults[key] ? '开' : '关')

function Trainers({ list }: { list: DirectConnectorTrainerList | null }) {
  return (
    <div className="kv-note kv-note-warn">
      <b>{list?.notice ?? '带教人可批该员工的外部写入'}</b>
      <p>请与企业负责人 / 管理员复核以下现有带教人名单后再开启「通用员工直绑企业连接」：</p>
      {list?.employees.map(({ agentId, agentName, role, trainers }) => (
        <p key={agentId}>
          {agentName}
          {role && `（${role}）`}：{trainers.map(({ name }) => name).join('、')}
        </p>
      ))}
      {!list?.employees.length && <p>{list ? '当前企业暂无已配置的带教人。' : '带教人名单读取失败，请另行核对。'}</p>}
    </div>
  )
}

export async function confirmFlagChanges(
  detail: PlatformCompanyDetail,
  pending: PendingFlagSettings,
): Promise<boolean> {
  const changes = Object.entries(pending)
  const bindsDirectly = pending.kovra_direct_connectors === true && !detail.flags.kovra_direct_connectors
  const trainers = bindsDirectly
    ? await PlatformAdminApi.directConnectorTrainers(detail.company.id).catch(() => null)
    : null
  const body = (
    <>
      <p className="kv-prompt-message">保存后对「{detail.company.name}」立即生效，实际变更会记入平台操作日志。</p>
      <div>
        {changes.map(([key, value]) => (
          <p key={key}>
            {value === 'default'
              ? `恢复默认「${flagLabel(key)}」（${defaultText(detail, key)}）`
              : `${value ? '打开' : '关闭'}「${flagLabel(key)}」`}
          </p>
        ))}
      </div>
      {bindsDirectly && <Trainers list={trainers} />}
    </>
  )
  return confirmDialog({ title: `保存 ${changes.length} 项开关改动？`, body, okText: '保存并生效', danger: false })
}

async function readOverrides(companyId: string): Promise<FlagValues> {
  const { flagOverrides } = await PlatformAdminApi.company(companyId)
  if (!flagOverrides) throw new Error('未取得企业开关覆盖值')
  return flagOverrides
}

/** Each change succeeds or fails by itself. One whose answer was lost may be in place all the same, so failures are read back. */
export async function saveFlagChanges(
  companyId: string,
  pending: PendingFlagSettings,
): Promise<{ remaining: PendingFlagSettings; error?: string; note?: string }> {
  const changes = Object.entries(pending)
  const failures: { key: string; value: boolean | 'default'; text: string }[] = []
  for (const [key, value] of changes) {
    await PlatformAdminApi.flag(companyId, key, value === 'default' ? null : value).catch((failure) =>
      failures.push({ key, value, text: describeError(failure) }),
    )
  }
  if (failures.length === 0) return { remaining: {}, note: `已保存 ${changes.length} 项开关改动。` }

  const keeping = (left: typeof failures) => Object.fromEntries(left.map(({ key, value }) => [key, value]))
  try {
    const overrides = await readOverrides(companyId)
    const left = failures.filter(({ key, value }) => (overrides[key] ?? 'default') !== value)
    const done = changes.length - left.length
    if (left.length === 0) return { remaining: {}, note: `已核对企业设置，确认 ${done} 项改动已生效。` }
    const reasons = left.map(({ key, text }) => `${flagLabel(key)}：${text}`).join('；')
    return {
      remaining: keeping(left),
      error: `已确认 ${done} 项生效，${left.length} 项未达到所选设置，已保留待重试：${reasons}`,
    }
  } catch (failure) {
    const error = `已确认 ${changes.length - failures.length} 项。另有 ${failures.length} 项待核对，可安全重试。读取企业设置失败：${describeError(failure)}`
    return { remaining: keeping(failures), error }
  }
}
