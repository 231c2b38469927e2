// What each tab of a company's page holds, from top to bottom.
import type { ReactNode } from 'react'
import { AuditLogSection } from '../audit/audit-log'
import { CompanyMeteredPanel, PhoneUsagePanel } from '../billing/minute-panels'
import { UsageCostPanel } from '../billing/usage-cost-panel'
import { WalletCard } from '../billing/wallet-card'
import { TestCleanupPanel } from '../cleanup/test-cleanup-panel'
import { CompanyComputersTab } from '../computers/company-computers-tab'
import { DedicatedComputersPanel } from '../computers/dedicated-computers-panel'
import { EmployeeVmsPanel } from '../computers/vms/employee-vms-panel'
import { CompanyConnectionsTab } from '../connections/company-connections-tab'
import { CompanyEmployeesTab } from '../employees/employees-tab'
import { CompactionProfilePanel, CompactionTeaser } from '../employees/policies/compaction-panels'
import { SandboxEgressPanel } from '../employees/policies/egress-panels'
import { CompanyEmailPanel } from '../employees/policies/email-panels'
import { FlagsPanel } from '../flags/flags-panel'
import type { CompanyTab } from '../routing/route'
import { EnginesPanel } from './engines-panel'
import { MembersPanel } from './members-panel'
import { CompanyAttentionCard, DeliveryChecklist, EntitlementCard } from './overview-cards'
import { RoutinesPanel } from './routines-panel'
import type { CompanyTabProps } from './use-company'

export const CompanyTabLabels: Record<CompanyTab, string> = {
  overview: '概览',
  employees: '数字员工',
  computers: '电脑',
  members: '成员',
  connections: '连接',
  routines: '例行任务',
  billing: '计费与积分',
  flags: '功能开关',
  log: '日志',
  tests: '测试清理',
}

export const TAB_CONTENT: Record<CompanyTab, (props: CompanyTabProps) => ReactNode> = {
  overview: (props) => (
    <div className="kv-beside kv-halves">
      <div>
        <DeliveryChecklist {...props} />
      </div>
      <div>
        <CompanyAttentionCard {...props} />
        <EntitlementCard {...props} />
        <CompanyEmailPanel companyId={props.companyId} />
      </div>
    </div>
  ),
  employees: (props) => (
    <>
      <CompanyEmployeesTab {...props} />
      <CompactionProfilePanel companyId={props.companyId} employees={props.detail.employees} />
    </>
  ),
  computers: (props) => (
    <>
      <EnginesPanel companyId={props.companyId} />
      <CompanyComputersTab {...props} />
      <EmployeeVmsPanel {...props} />
      <DedicatedComputersPanel {...props} />
      <SandboxEgressPanel companyId={props.companyId} />
    </>
  ),
  members: MembersPanel,
  connections: CompanyConnectionsTab,
  routines: RoutinesPanel,
  billing: (props) => (
    <>
      <WalletCard {...props} />
      <UsageCostPanel {...props} />
      <CompactionTeaser onJump={props.jumpToCompaction} />
      {props.detail.flags.kovra_phone && <PhoneUsagePanel company={props.detail.company} />}
      {props.detail.flags.kovra_live_call_billing && <CompanyMeteredPanel companyId={props.companyId} />}
    </>
  ),
  flags: FlagsPanel,
  log: ({ route, companyId, detail }) => (
    <AuditLogSection route={route} companyId={companyId} companyName={detail.company.name} />
  ),
  tests: ({ companyId, detail }) => (
    <TestCleanupPanel companyId={companyId} enabled={detail.flags.kovra_test_data_cleanup === true} />
  ),
}
