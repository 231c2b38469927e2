import { beijingDate } from '@/core/rules/billing/beijing-days'
import { alertSummary, companyDetailAlerts, needsAction } from '@/core/rules/platform/alerts'
import { latestBlueprintVersions } from '@/core/rules/platform/blueprint-versions'
import {
  companySeatUsage,
  isComputerOnline,
  pairedComputers,
  stewardExemptNote,
} from '@/core/rules/platform/company-detail'
import { oneOf } from '@/core/rules/values'
import { Button } from '@/ui/button'
import { MoreMenu } from '@/ui/console/more-menu'
import { PageHead } from '@/ui/page/page-head'
import { GrantDrawer } from '../billing/grant-form'
import { linkBackTo } from '../routing/navigation'
import { CompanyTabs, type ConsoleRoute } from '../routing/route'
import { formatQuantity } from '../shared/labels'
import { lines } from '../shared/records'
import { Breadcrumb, ConsoleView, Figures, LoadState, PageTabs, StandingPill } from '../shared/widgets'
import { EntitlementForm } from './entitlement-form'
import { CompanyTabLabels, TAB_CONTENT } from './tab-content'
import { type CompanyTabProps, useCompany } from './use-company'

export function CompanyPage({ route }: { route: ConsoleRoute }) {
  const company = useCompany(route)
  const { loaded, wallet, access, onAct } = company
  const detail = loaded.data
  if (!detail) {
    return (
      <ConsoleView>
        <CompanyBreadcrumb />
        <LoadState of={loaded} loading="正在加载企业…" />
      </ConsoleView>
    )
  }

  const alerts = companyDetailAlerts(
    detail,
    wallet.data,
    access.data && latestBlueprintVersions(access.data),
    beijingDate(),
  )
  const props = { ...company, detail, alerts }
  const tab = oneOf(CompanyTabs, route.tab, 'overview')
  const Content = TAB_CONTENT[tab]
  const tabs = CompanyTabs.map((key) => ({
    key,
    label: CompanyTabLabels[key],
    alert: alerts.some((alert) => alert.tab === key && needsAction(alert)),
  }))

  return (
    <ConsoleView>
      <CompanyBreadcrumb name={detail.company.name} />
      <CompanyHeader {...props} />
      <PageTabs label="企业页" tabs={tabs} active={tab} onChange={(key) => onAct({ tab: key })} />
      <LoadState of={loaded} />
      <LoadState of={wallet} />
      <LoadState of={access} />
      <Content {...props} />
      {company.panel === 'terms' && <EntitlementForm {...props} />}
      {company.panel === 'grant' && <GrantDrawer {...props} />}
    </ConsoleView>
  )
}

const CompanyBreadcrumb = ({ name }: { name?: string }) => (
  <Breadcrumb link={linkBackTo({ page: 'companies' })} label="企业" name={name} />
)

function CompanyHeader({ detail, alerts, wallet, onAct, onChanged }: CompanyTabProps) {
  const { company, entitlement } = detail
  const seats = companySeatUsage(detail)
  const computers = pairedComputers(detail)
  const figures = {
    合同: entitlement ? `至 ${entitlement.periodEnd}` : '未签约',
    数字员工: lines(`${seats.used} / ${entitlement?.seatsTotal ?? '—'}`, stewardExemptNote(seats.exemptSteward)),
    积分余额: wallet.data?.enforced ? formatQuantity(wallet.data.balanceCredits) : '—',
    电脑在线: `${computers.filter(isComputerOnline).length} / ${computers.length}`,
  }
  const whyNoGrant = wallet.data
    ? '这家企业还没有权益行，钱包未启用，先补写权益'
    : wallet.error
      ? '钱包读取失败，请刷新。'
      : '正在加载钱包…'

  return (
    <div className="kv-company-head">
      <PageHead
        title={
          <>
            {company.name} <StandingPill {...alertSummary(alerts, entitlement !== null)} />
          </>
        }
      >
        <Button
          disabled={!wallet.data?.enforced}
          title={wallet.data?.enforced ? undefined : whyNoGrant}
          onClick={() => onAct({ action: 'grant' })}
        >
          发放积分
        </Button>
        <Button variant="primary" onClick={() => onAct({ action: 'hire' })}>
          <span>
            交付<span className="kv-wide">数字</span>员工
          </span>
        </Button>
        <MoreMenu
          label="更多操作"
          title="企业操作"
          items={[
            { label: entitlement ? '编辑合同权益' : '补写合同权益', onSelect: () => onAct({ action: 'terms' }) },
            { label: '签发配对码', onSelect: () => onAct({ action: 'pair' }) },
            { label: '签发入职链接', onSelect: () => onAct({ action: 'invite' }) },
            '-',
            { label: '刷新', onSelect: onChanged },
          ]}
        />
      </PageHead>
      <Figures figures={figures} />
    </div>
  )
}
