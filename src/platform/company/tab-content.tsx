// What each tab of a company's page holds, from top to bottom.
import type { ReactNode } from 'react'
import type { CompanyTab } from '../routing/route'
import { CompanyAttentionCard, DeliveryChecklist, EntitlementCard } from './overview-cards'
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

export const TAB_CONTENT: Partial<Record<CompanyTab, (props: CompanyTabProps) => ReactNode>> = {
  overview: (props) => (
    <div className="kv-beside kv-halves">
      <div>
        <DeliveryChecklist {...props} />
      </div>
      <div>
        <CompanyAttentionCard {...props} />
        <EntitlementCard {...props} />
      </div>
    </div>
  ),
}
