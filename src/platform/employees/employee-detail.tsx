import { flushSync } from 'react-dom'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { hasUnsaved } from '@/core/device/unsaved'
import { isPlatformManagedEmployee } from '@/core/rules/platform/company-detail'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import type { CompanyTabProps } from '../company/use-company'
import { returnToList } from '../routing/navigation'
import { LoadState, StatusLine } from '../shared/widgets'
import { EmployeeConfigGate } from './config/config-editor'
import { HealthRadar } from './insight/health-radar'
import { EmployeeOverviewCard } from './overview-card'
import { EmployeeDisclosure } from './parts'
import { DisabledToolsPanel, LearningModePanel, SkillPackMounts } from './policies/ability-panels'
import { EmployeeCompactionSection } from './policies/compaction-panels'
import { EmployeeSandboxEgressPanel } from './policies/egress-panels'
import { EmployeeEmailPanel } from './policies/email-panels'
import { EmployeeVoicePanel } from './policies/voice-panel'
import { SelfServeAlignPanel } from './template/align-panel'

interface DetailProps {
  company: CompanyTabProps
  configOpen: boolean
  onDone(message: string): void
}

export function EmployeeDetail({ company, configOpen, onDone }: DetailProps) {
  const { route, detail } = company
  const employee = detail.employees.find(({ id }) => id === route.objectId)
  const close = () => returnToList({ ...route, objectId: undefined })

  function finish(message: string) {
    // The tab may go together with the drawer, and passes on only what it has drawn.
    flushSync(() => onDone(message))
    if (!hasUnsaved()) close()
  }

  return (
    <ConsoleDrawer
      wide
      air
      title={employee ? `员工详情 · ${employee.name}` : '找不到这名员工'}
      sub={detail.company.name}
      onClose={close}
    >
      {employee ? (
        <Sections company={company} employee={employee} configOpen={configOpen} onDone={finish} />
      ) : (
        <StatusLine>这家企业没有这名员工。请核对链接或返回列表。</StatusLine>
      )}
    </ConsoleDrawer>
  )
}

function Sections({ company, employee, configOpen, onDone }: DetailProps & { employee: PlatformEmployee }) {
  const { companyId, detail, loaded, access, onChanged } = company
  const who = { companyId, agentId: employee.id }
  return (
    <div className="kp-employee-detail">
      <EmployeeOverviewCard employee={employee} computers={detail.computers} onChanged={onChanged} />
      <EmployeeDisclosure title="长周期健康度雷达">
        <HealthRadar agentId={employee.id} />
      </EmployeeDisclosure>
      {isPlatformManagedEmployee(employee) && (
        <>
          <LoadState of={access} loading="正在加载模板授权…" />
          {access.data && (
            <EmployeeConfigGate
              employee={employee}
              detail={detail}
              configOpen={configOpen}
              onDone={onDone}
              access={access.data}
              refreshing={loaded.loading}
              refreshError={loaded.error}
              onRefresh={onChanged}
            />
          )}
          <EmployeeDisclosure title="能力包挂载（Skill Packs）">
            <SkillPackMounts employee={employee} onSaved={onChanged} />
          </EmployeeDisclosure>
          <EmployeeDisclosure title="工作方法学习模式">
            <LearningModePanel employee={employee} onSaved={onChanged} />
          </EmployeeDisclosure>
          <EmployeeDisclosure title="持久化工具收窄">
            <DisabledToolsPanel companyId={companyId} employee={employee} onSaved={onChanged} />
          </EmployeeDisclosure>
          <EmployeeDisclosure title="通话声音">
            <EmployeeVoicePanel {...who} name={employee.name} />
          </EmployeeDisclosure>
        </>
      )}
      {!employee.departedAt && (
        <>
          <EmployeeDisclosure title="专属邮箱">
            <EmployeeEmailPanel {...who} />
          </EmployeeDisclosure>
          <EmployeeDisclosure title="沙箱出站档位">
            <EmployeeSandboxEgressPanel {...who} />
          </EmployeeDisclosure>
          <EmployeeCompactionSection {...who} engine={employee.engine} />
          {!employee.blueprintId && (
            <EmployeeDisclosure title="对齐到通用底座（bp-kovra-general）" initiallyOpen>
              <SelfServeAlignPanel employee={employee} onDone={onDone} />
            </EmployeeDisclosure>
          )}
        </>
      )}
    </div>
  )
}
