import { useEffect, useEffectEvent } from 'react'
import type { DirectorySummary } from '@/core/api/platform/companies'
import { beijingDate, daysBetween } from '@/core/rules/billing/beijing-days'
import { expiryTone } from '@/core/rules/platform/alerts'
import { StatTile } from '@/ui/card'
import { Pager } from '@/ui/console/pager'
import { Pill } from '@/ui/console/pill'
import { IconBell, IconCoins, IconMonitor, IconRobot } from '@/ui/icons'
import { PageHead } from '@/ui/page/page-head'
import { linkTo } from '../routing/navigation'
import { companyRoute } from '../routing/route'
import { formatQuantity } from '../shared/labels'
import { ConsoleView, ErrorBanner, RefreshButton, SectionCard, StatusLine } from '../shared/widgets'
import { CompanyIssueList } from './alert-list'
import type { OverviewAlerts } from './use-overview-alerts'

export function OverviewPage({ alerts }: { alerts: OverviewAlerts }) {
  const { data, error, loading, reload, pending } = alerts
  const refreshKept = useEffectEvent(() => void (data && !loading && reload()))
  useEffect(() => refreshKept(), [])
  const today = pending ? `今天有 ${pending} 件事要处理` : '今天没有要处理的事'

  return (
    <ConsoleView>
      <PageHead
        title={data ? today : '概览'}
        sub="汇总全部企业和软件组件的待办。每项企业告警计一件，同一组件每台需要处理的电脑计一件。"
      >
        <RefreshButton loading={loading} reload={reload} />
        <a className="kv-btn" {...linkTo({ page: 'companies' })}>
          全部企业
        </a>
      </PageHead>
      <ErrorBanner error={error && data ? `读取失败，当前显示上次读取的结果。${error}` : error} onRetry={reload} />
      {data ? <Summary summary={data} alerts={alerts} /> : <StatusLine>{!error && '正在汇总全部企业…'}</StatusLine>}
    </ConsoleView>
  )
}

function Summary({ summary, alerts }: { summary: DirectorySummary; alerts: OverviewAlerts }) {
  const { kpis, urgent, later, expiring, componentAlerts } = summary
  const offline = kpis.computers - kpis.online
  const pager = (section: 'urgent' | 'later' | 'expiring') => (
    <Pager page={summary[section]} loading={alerts.loading} onPage={(page) => alerts.onPage(section, page)} />
  )
  return (
    <>
      {componentAlerts.map(({ id, name, attention }) => (
        <div key={id} className="kv-note kv-note-alarm">
          <b>
            {name}：{attention} 台电脑需要处理
          </b>
          <p>
            安装失败已回滚、能力已停用、等待在 Mac 上授予完全磁盘访问，或指定的版本超过一天还没装上。{' '}
            <a {...linkTo({ page: 'component', id, tab: 'computers', filter: 'attention' })}>去处理 ›</a>
          </p>
        </div>
      ))}
      <div className="kv-stats">
        <StatTile
          icon={<IconBell />}
          tone={alerts.pending ? 'red' : 'gray'}
          label="待处理"
          value={alerts.pending}
          foot={`${alerts.red} 件紧急`}
        />
        <StatTile
          icon={<IconRobot />}
          tone="gray"
          label="在职数字员工"
          value={kpis.activeEmployees}
          foot={`共 ${kpis.seats} 个席位 · ${kpis.signed} 家生效企业`}
        />
        <StatTile
          icon={<IconMonitor />}
          tone={offline ? 'amber' : 'gray'}
          label="员工电脑在线"
          value={`${kpis.online}/${kpis.computers}`}
          foot={`${offline} 台离线`}
        />
        <StatTile
          icon={<IconCoins />}
          tone={kpis.lowWallets ? 'amber' : 'gray'}
          label="积分需要补充"
          value={kpis.lowWallets}
          foot={kpis.lowWalletNames.slice(0, 2).join('、') || '所有钱包余额充足'}
        />
      </div>
      <div className="kv-beside">
        <SectionCard title="企业待处理事项" extra={`${urgent.total} 件`}>
          <CompanyIssueList alerts={urgent.rows} empty="企业待处理事项已清空。" />
          {pager('urgent')}
        </SectionCard>
        <div>
          <SectionCard title="合同即将到期" extra="60 天内">
            {expiring.total === 0 ? (
              <p className="kv-hint">没有。</p>
            ) : (
              <div className="kv-flush">
                {expiring.rows.map((row) => (
                  <ExpiringRow key={row.id} {...row} />
                ))}
              </div>
            )}
            {pager('expiring')}
          </SectionCard>
          <SectionCard title="可以顺手做" extra="不紧急">
            <CompanyIssueList alerts={later.rows} empty="没有。" />
            {pager('later')}
          </SectionCard>
        </div>
      </div>
    </>
  )
}

function ExpiringRow({ id, name, periodEnd, seatsTotal, wallet }: DirectorySummary['expiring']['rows'][number]) {
  const days = daysBetween(beijingDate(), periodEnd)
  return (
    <a className="kv-row" {...linkTo(companyRoute(id))}>
      <span className="kv-row-main">
        <b>{name}</b>
        <span className="kv-row-meta">
          至 {periodEnd} · {seatsTotal} 个席位{wallet?.enforced && ` · 余额 ${formatQuantity(wallet.balanceCredits)}`}
        </span>
      </span>
      <Pill tone={expiryTone(days)} dot={false}>
        {days < 0 ? '已过期' : `${days} 天`}
      </Pill>
    </a>
  )
}
