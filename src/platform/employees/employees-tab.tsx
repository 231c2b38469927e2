import { useState } from 'react'
import type { PlatformCompanyDetail } from '@/core/api/platform/companies'
import { activeEmployees, companySeatUsage, stewardExemptNote } from '@/core/rules/platform/company-detail'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { joinClassNames } from '@/ui/class-names'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import type { CompanyTabProps } from '../company/use-company'
import { useRouteChange } from '../routing/navigation'
import { useAction } from '../shared/hooks'
import { LoadState, Outcome } from '../shared/widgets'
import { DeliverEmployeeForm } from './deliver-employee-form'
import { EmployeeDetail } from './employee-detail'
import { EmployeeTable, type Insight } from './employee-table'
import { EmployeeMemories } from './insight/employee-memories'
import { EmployeeRunsPanel } from './insight/employee-runs'

export function CompanyEmployeesTab(company: CompanyTabProps) {
  const { route, detail, onAct, onChanged } = company
  const action = useAction()
  const [insight, setInsight] = useState<Insight | null>(null)
  /** The employee was opened by "配置": its runtime section starts unfolded. */
  const [configuring, setConfiguring] = useState(false)
  useRouteChange(() => setConfiguring(false))
  const inspected = detail.employees.find(({ id }) => id === insight?.employeeId)

  function onDone(message: string) {
    action.setError(null)
    action.setNotice(message)
    onChanged()
  }

  return (
    <Card aria-label="数字员工" className="kv-section kv-staff-list">
      <CardHead
        title="数字员工"
        extra={
          <>
            <SeatMeters detail={detail} />
            <Button size="small" onClick={() => onAct({ action: 'hire' })}>
              交付数字员工
            </Button>
          </>
        }
      />
      <Outcome of={action} />
      <EmployeeTable
        company={company}
        action={action}
        onConfigure={() => setConfiguring(true)}
        onInspect={setInsight}
      />
      {company.panel === 'hire' && <DeliveryDrawer company={company} onDone={onDone} />}
      {inspected && (
        <ConsoleDrawer
          key={inspected.id}
          wide
          air={insight?.of === 'memories'}
          title={`${inspected.name} 的${insight?.of === 'runs' ? '工作回放' : '记忆'}`}
          sub={detail.company.name}
          onClose={() => setInsight(null)}
        >
          {insight?.of === 'runs' ? (
            <EmployeeRunsPanel agentId={inspected.id} />
          ) : (
            <EmployeeMemories agentId={inspected.id} />
          )}
        </ConsoleDrawer>
      )}
      {route.objectId && (
        <EmployeeDetail key={route.objectId} company={company} configOpen={configuring} onDone={onDone} />
      )}
    </Card>
  )
}

function SeatMeters({ detail }: { detail: PlatformCompanyDetail }) {
  const { used, platformModelUsed, exemptSteward } = companySeatUsage(detail)
  const { seatsTotal, seatsPlatformModel } = detail.entitlement ?? {}
  const meter = (taken: number, seats = Infinity) => joinClassNames('kp-meter', taken >= seats && 'kp-meter-full')
  return (
    <>
      <span className={meter(used, seatsTotal)}>
        {`在职 ${activeEmployees(detail).length} · 已用 ${used} / 席位 ${seatsTotal ?? '未签约'}${stewardExemptNote(exemptSteward)}`}
      </span>
      <span className={meter(platformModelUsed, seatsPlatformModel)}>
        {`平台模型 ${platformModelUsed} / ${seatsPlatformModel ?? '—'}${exemptSteward ? '（不含企业管家）' : ''}`}
      </span>
    </>
  )
}

function DeliveryDrawer({ company, onDone }: { company: CompanyTabProps; onDone(message: string): void }) {
  const { detail, access, initialComputerId, closePanel } = company
  if (!access.data)
    return (
      <ConsoleDrawer wide title="交付数字员工" sub={detail.company.name} onClose={closePanel}>
        <LoadState of={access} loading="正在加载模板授权…" />
      </ConsoleDrawer>
    )
  return (
    <DeliverEmployeeForm
      detail={detail}
      initialComputerId={initialComputerId}
      access={access.data}
      onClose={closePanel}
      onDone={(message) => {
        closePanel()
        onDone(message)
      }}
    />
  )
}
