import type { PlatformCompanyDetail, WalletGlance } from '@/core/api/platform/companies'
import {
  activeEmployees,
  companySeatUsage,
  isComputerOnline,
  pairedComputers,
  stewardExemptNote,
} from '@/core/rules/platform/company-detail'
import type { CompanyTab } from '../routing/route'
import { formatQuantity } from '../shared/labels'
import type { CompanyPanel } from './use-company'

interface DeliveryStep {
  key: string
  label: string
  state: 'done' | 'todo' | 'skip'
  detail: string
  tab: CompanyTab
  action?: CompanyPanel
  actionLabel: string
}

type Standing = Pick<DeliveryStep, 'state' | 'detail'>
const done = (detail: string): Standing => ({ state: 'done', detail })
const todo = (detail: string): Standing => ({ state: 'todo', detail })

/** `wallet` and `granted` are `null` while they aren't known, which is not the same as empty. */
export function deliveryChecklistItems(
  detail: PlatformCompanyDetail,
  wallet: WalletGlance | null,
  granted: string[] | null,
): DeliveryStep[] {
  const { entitlement: terms, company } = detail
  const paired = pairedComputers(detail)
  const online = paired.filter(isComputerOnline).length
  const staff = activeEmployees(detail).length
  const { used, exemptSteward } = companySeatUsage(detail)

  function credits(): Standing {
    if (terms?.seatsPlatformModel === 0) return { state: 'skip', detail: '合同没有平台模型席位，不用积分' }
    if (!wallet) return todo('尚未读到钱包')
    return wallet.enforced && Number(wallet.balanceCredits) > 0
      ? done(`可用 ${formatQuantity(wallet.balanceCredits)}`)
      : todo('还没有可用积分')
  }
  const contract = terms
    ? done(`${terms.contractRef ?? '无合同编号'} · ${terms.seatsTotal} 个席位`)
    : todo('还没写合同、席位和账期')
  const owner = company.ownerUserId
    ? done('已认领')
    : todo(terms?.pendingOwnerEmail ? `待 ${terms.pendingOwnerEmail} 认领` : '还没有负责人邮箱')
  const flags = done(terms?.seatsPlatformModel ? '平台模型按合同席位开通，其余按需开' : '交付需要的开关已开')
  const grants = granted?.length
    ? done(`已授权 ${granted.length} 个模板`)
    : todo(granted ? '还没授权任何模板，到「数字员工模板」授权' : '正在读取…')
  const computers = paired.length
    ? { ...(online === paired.length ? done : todo)(`${online}/${paired.length} 台在线`), actionLabel: '查看电脑' }
    : { ...todo('还没有电脑'), action: 'pair' as const, actionLabel: '签发配对码' }
  const seats = terms ? ` · 已用席位 ${used} / ${terms.seatsTotal}${stewardExemptNote(exemptSteward)}` : ''
  const employees = staff ? done(`在职 ${staff}${seats}`) : todo('还没有员工')

  return [
    { key: 'terms', label: '合同权益', ...contract, tab: 'overview', action: 'terms', actionLabel: '补写权益' },
    { key: 'owner', label: '负责人认领', ...owner, tab: 'overview', action: 'terms', actionLabel: '改邮箱' },
    { key: 'credits', label: '积分到账', tab: 'billing', action: 'grant', actionLabel: '发放积分', ...credits() },
    { key: 'flags', label: '功能开关', ...flags, tab: 'flags', actionLabel: '去开关' },
    { key: 'grants', label: '授权模板', ...grants, tab: 'employees', actionLabel: '查看' },
    { key: 'computers', label: '电脑接入', ...computers, tab: 'computers' },
    {
      key: 'employees',
      label: '交付数字员工',
      ...employees,
      tab: 'employees',
      action: 'hire',
      actionLabel: '交付员工',
    },
  ]
}
