import type { PlatformComputer, PlatformEmployee } from '@/core/api/platform/fleet'
import { useResource } from '@/core/resource'
import { computerDisplayName } from '@/core/rules/computers/computer-choices'
import { isManagedProfile } from '@/core/rules/employees/engines'
import { dotted } from '@/core/rules/lists'
import { Card } from '@/ui/card'
import { Pill } from '@/ui/console/pill'
import { Fact, Facts } from '@/ui/page/facts'
import { PlatformAdminApi } from '../api'
import { lastComputerChangeText } from '../audit/audit-texts'
import { statusLabel } from '../shared/labels'
import { lines } from '../shared/records'
import { MigrationStatus } from './config/migration-status'
import { describeEngine } from './employee-texts'
import { ModelRuntimeIssueNotice } from './parts'

function templateLines({ blueprintId, blueprintName, blueprintVersion }: PlatformEmployee) {
  if (!blueprintId) return '未绑定模板'
  const version = blueprintVersion ? `v${blueprintVersion}` : '版本未记录'
  return lines(blueprintName ?? '模板名称未取得', dotted(version, !blueprintName && blueprintId))
}

function modelSourceText({ providerProfile }: PlatformEmployee, computer: PlatformComputer | undefined) {
  if (isManagedProfile(providerProfile)) return '平台模型'
  if (computer?.kind === 'cloud') return '平台云端'
  return providerProfile || computer ? '企业自备模型' : '模型来源未取得'
}

interface OverviewProps {
  employee: PlatformEmployee
  computers: PlatformComputer[]
  onChanged(): void
}

export function EmployeeOverviewCard({ employee, computers, onChanged }: OverviewProps) {
  const { id, departedAt, computerId, engine, engineInherit, model, lastMigration } = employee
  const computer = computers.find((each) => each.id === computerId)
  const { data } = useResource(
    employee.selfServe ? `employee-computer-change:${id}` : null,
    () => PlatformAdminApi.employeeComputerChange(id),
    { revision: computerId ?? '' },
  )

  return (
    <Card aria-label="员工概览" className="kv-section">
      <p className="kv-actions kv-secondary">
        <Pill tone={departedAt ? 'gray' : 'green'}>{departedAt ? '已停用' : '在职'}</Pill>
        {dotted(
          employee.managedBy === 'platform' ? '平台交付' : '客户自建',
          employee.configLocked ? '配置已锁定' : '配置未锁定',
        )}
      </p>
      <Facts pairs>
        <Fact label="岗位模板">{templateLines(employee)}</Fact>
        <Fact label="运行电脑">
          {lines(
            computer ? computerDisplayName(computer) : computerId ? '电脑资料未取得' : '未分配',
            computer && (computer.revokedAt ? '已吊销' : statusLabel(computer.status) || '状态未知'),
            data?.change && lastComputerChangeText(data.change, computers),
          )}
        </Fact>
        <Fact label="运行引擎">
          {lines(
            engine ? describeEngine(engine) : '引擎资料未取得',
            engineInherit !== undefined && (engineInherit ? '跟随电脑默认' : '员工配置'),
          )}
        </Fact>
        <Fact label="主模型">
          {lines(
            model ?? (model === null ? '跟随默认模型' : '模型资料未取得'),
            dotted(model && employee.operatorModelPin && '运营固定', modelSourceText(employee, computer)),
          )}
          <ModelRuntimeIssueNotice issue={employee.modelRuntimeIssue} />
        </Fact>
      </Facts>
      {lastMigration && (
        <MigrationStatus
          key={lastMigration.id}
          agentId={id}
          last={lastMigration}
          computers={computers}
          onChanged={onChanged}
        />
      )}
    </Card>
  )
}
