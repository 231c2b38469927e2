import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { computerDisplayName } from '@/core/rules/computers/computer-choices'
import { isManagedProfile, MANAGED_ENGINE } from '@/core/rules/employees/engines'
import { isParallelPolicy, resolveSessionPolicy, sessionPolicySummary } from '@/core/rules/employees/session-policy'
import { isPlatformManagedEmployee } from '@/core/rules/platform/company-detail'
import { isCompatibilityEngine } from '@/core/rules/platform/model-pins'
import { confirmDialog } from '@/ui/console/confirm'
import type { ConfirmOptions } from '@/ui/console/confirm-modal'
import { MoreMenu } from '@/ui/console/more-menu'
import { PlatformAdminApi } from '../api'
import type { CompanyTabProps } from '../company/use-company'
import { linkTo } from '../routing/navigation'
import type { ConsoleAction } from '../shared/hooks'
import { runtimeLocationLabel } from '../shared/labels'
import { lines, muted, RecordTable, warning } from '../shared/records'
import { SmallButton } from '../shared/widgets'
import { connectorTokenForeignNote, describeEngine, gatewayTokenSummary } from './employee-texts'
import { ModelRuntimeIssueNotice } from './parts'
import { templateOf } from './template/offers'

const NEW_SESSION_NOTE =
  '员工所用引擎会在当前这一轮做完后换一个新会话：引擎里的上下文不再保留，员工会重读技能。记忆、工作目录、知识库和对话记录都在，员工需要时可以查回历史。'

export interface Insight {
  of: 'runs' | 'memories'
  employeeId: string
}

interface TableProps {
  company: CompanyTabProps
  action: ConsoleAction
  /** Called once the employee is opened. */
  onConfigure(): void
  onInspect(insight: Insight): void
}

export function EmployeeTable(props: TableProps) {
  const { route, detail, access } = props.company

  function templateCell(employee: PlatformEmployee) {
    const { blueprintId, blueprintVersion, blueprintName, configLocked } = employee
    const name = blueprintName ?? templateOf(access.data, employee)?.name
    return lines(
      blueprintId ? `${name ?? blueprintId}${blueprintVersion ? ` v${blueprintVersion}` : ''}` : muted('无模板'),
      name && blueprintId,
      configLocked ? '由平台锁定配置' : '配置未锁定',
      sessionPolicyNote(employee),
    )
  }

  function locationCell({ computerId, engine = MANAGED_ENGINE }: PlatformEmployee) {
    const computer = detail.computers.find(({ id }) => id === computerId)
    return lines(
      runtimeLocationLabel(computer?.kind),
      computer ? computerDisplayName(computer) : '—',
      engine !== MANAGED_ENGINE &&
        `引擎 ${describeEngine(engine)}${isCompatibilityEngine(engine) ? '（兼容档，不经沙箱）' : ''}`,
    )
  }

  return (
    <RecordTable
      label="数字员工"
      rows={detail.employees}
      rowKey={({ id }) => id}
      empty="尚未开通数字员工。"
      columns={[
        {
          key: 'name',
          head: '员工',
          cell: ({ id, name, departedAt }) =>
            lines(
              <a id={`kp-employee-${id}`} className="kv-plain-link" {...linkTo({ ...route, objectId: id })}>
                <b>{departedAt ? muted(name) : name}</b>
              </a>,
              departedAt ? '已停用' : '在职',
            ),
        },
        { key: 'template', head: '模板 / 配置', cell: templateCell },
        { key: 'location', head: '运行位置', cell: locationCell },
        { key: 'billing', head: '模型计费', width: '32%', cell: (employee) => <BillingCell employee={employee} /> },
        { key: 'actions', head: '操作', width: 150, cell: (employee) => <RowActions {...props} employee={employee} /> },
      ]}
    />
  )
}

function sessionPolicyNote({ sessionPolicy: own, sessionPolicyEffective, templateSessions }: PlatformEmployee) {
  const policy = sessionPolicyEffective ?? (own && resolveSessionPolicy(templateSessions, own))
  return (
    policy && (own || isParallelPolicy(policy)) && `并发：${sessionPolicySummary(policy)}${own ? '（平台设置）' : ''}`
  )
}

function BillingCell({ employee }: { employee: PlatformEmployee }) {
  const { providerProfile, gatewayTokens, connectorTokenForeignSourceAt: foreignAt, modelRuntimeIssue } = employee
  const managed = isManagedProfile(providerProfile)
  const tokens = managed ? gatewayTokenSummary(gatewayTokens) : null
  return (
    <>
      {lines(
        managed ? '平台模型 · 扣积分' : '客户自有模型',
        tokens?.warn ? <span role="status">{warning(tokens.text)}</span> : tokens?.text,
        foreignAt && warning(connectorTokenForeignNote(foreignAt)),
      )}
      <ModelRuntimeIssueNotice issue={modelRuntimeIssue} />
    </>
  )
}

function RowActions({
  company,
  action,
  onConfigure,
  onInspect,
  employee,
}: TableProps & { employee: PlatformEmployee }) {
  const { route, detail, onChanged } = company
  const { id, name, managedBy, blueprintId, departedAt, providerProfile } = employee
  const delivered = managedBy === 'platform'
  if (!blueprintId && !delivered) return <small className="whitespace-nowrap">客户自建，平台不管理</small>

  const ask = async (question: ConfirmOptions, work: (id: string) => Promise<unknown>, notice: string) =>
    (await confirmDialog(question)) && action.run(id, () => work(id), notice)

  const newSession = () =>
    ask(
      { title: `给 ${name} 开新会话？`, body: NEW_SESSION_NOTE, okText: '开新会话' },
      PlatformAdminApi.newSession,
      `${name} 会在当前这一轮做完后开新会话。`,
    )
  async function depart() {
    const question = { title: `停用 ${name}？`, body: '在职席位将释放，历史记录保留。', okText: '停用' }
    if (await ask(question, PlatformAdminApi.depart, `${name} 已停用。`)) onChanged()
  }
  async function revokeTokens() {
    const question = {
      title: `吊销 ${name} 的平台模型令牌？`,
      body: '现有令牌立即失效，运行链路会重新申领。只在令牌可能泄露时使用。',
      okText: '吊销令牌',
    }
    if (await ask(question, PlatformAdminApi.revokeTokens, '现有网关令牌已吊销。')) onChanged()
  }
  const inspect = (label: string, of: Insight['of'], allowed?: boolean) =>
    allowed && delivered ? [{ label, disabled: false, onSelect: () => onInspect({ of, employeeId: id }) }] : []

  const items = [
    ...inspect('工作回放', 'runs', detail.flags.kovra_work_replay),
    ...inspect('员工记忆', 'memories', detail.flags.kovra_memory_console),
    { label: '开新会话', disabled: !!departedAt || !blueprintId, onSelect: newSession },
    { label: '停用', danger: true, disabled: !!departedAt || !delivered, onSelect: depart },
    { label: '吊销平台模型令牌', danger: true, disabled: !isManagedProfile(providerProfile), onSelect: revokeTokens },
  ]
  const link = linkTo({ ...route, objectId: id })

  return (
    <div className="kv-actions">
      {isPlatformManagedEmployee(employee) && !action.busy ? (
        <a
          className="kv-btn kv-btn-small"
          href={link.href}
          onClick={(event) => {
            link.onClick(event)
            if (event.defaultPrevented) onConfigure()
          }}
        >
          配置
        </a>
      ) : (
        <SmallButton disabled>配置</SmallButton>
      )}
      <MoreMenu
        label={`${name} 的更多操作`}
        title={name}
        items={items.map((item) => ({ ...item, disabled: item.disabled || !!action.busy }))}
      />
    </div>
  )
}
