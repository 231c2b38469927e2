import type { ConnectionAccount } from '@/core/api/inbox/connections'
import type { EnterpriseConnection } from '@/core/api/platform/connections'
import { hasStandaloneTest } from '@/core/rules/inbox/credential-handoffs'
import { dotted } from '@/core/rules/lists'
import { connectionAddress, isPerAgentConnection } from '@/core/rules/platform/connections'
import { linkTo } from '../routing/navigation'
import type { ConsoleRoute } from '../routing/route'
import { bracketed, formatDateTime, labelIn } from '../shared/labels'
import { lines, RecordTable, typed } from '../shared/records'
import { SmallButton, type Standing, StandingPill } from '../shared/widgets'
import { BindingList } from './binding-list'
import {
  AccountStatusLabels,
  boundEmployeeAccounts,
  CredentialKindLabels,
  connectionStatusSummary,
  connectionTestText,
  ExecutionLocationLabels,
  employeeAccountStates,
  employeeAccountsSummary,
} from './connection-texts'
import type { Connections } from './use-connections'

export type FormKind = 'edit' | 'bind'

function lastTest({ lastProbeResult: result, lastProbeAt: at }: Partial<ConnectionAccount> = {}): string {
  const outcome = connectionTestText(result?.ok, at) + bracketed(result?.code) + bracketed(result?.login)
  return dotted(`最近测试：${outcome}`, at && formatDateTime(at))
}

function standingOf(connection: EnterpriseConnection): Standing {
  const { managed, status } = connection
  if (managed && status === 'pending_auth') return { label: '开通未完成', tone: 'amber' }
  const byAccounts = isPerAgentConnection(connection) && status !== 'disabled' && status !== 'error'
  return byAccounts ? employeeAccountsSummary(employeeAccountStates(connection)) : connectionStatusSummary(status)
}

/** What is left to do about a connection that is in use and was never tested. */
function testAdvice(connection: EnterpriseConnection): string | undefined {
  const { status, managed, bindings, lastProbeResult, credential } = connection
  if (isPerAgentConnection(connection) || status === 'disabled' || managed || lastProbeResult) return undefined
  if (bindings.length === 0) return undefined
  if (!hasStandaloneTest(connection)) return '此类连接可由绑定员工执行只读工具核验，暂无独立测试。'
  return credential ? undefined : '请企业管理员先录入凭据，再测试连接。'
}

interface ConnectionTableProps {
  state: Connections
  connections: EnterpriseConnection[]
  /** Where its names lead from. Without it, the table is that of the drawer. */
  listRoute?: ConsoleRoute
  onForm(kind: FormKind, connection: EnterpriseConnection): void
}

export function ConnectionTable({ state, connections, listRoute, onForm }: ConnectionTableProps) {
  const { busy } = state

  function nameOf(connection: EnterpriseConnection) {
    const { id, name, type, definition } = connection
    const kind = definition
      ? `${definition.name} · ${definition.id}@${definition.version}`
      : (state.typeOf(connection)?.label ?? type)
    return lines(
      listRoute ? (
        <a className="kv-plain-link" {...linkTo({ ...listRoute, objectId: id })}>
          <b>{name}</b>
        </a>
      ) : (
        <b>{name}</b>
      ),
      dotted(kind, id),
    )
  }

  function credentialsOf(connection: EnterpriseConnection) {
    const { managed, credential, credentialKinds, status } = connection
    if (managed) return credential ? lines('平台生成', `生成于 ${formatDateTime(credential.setAt)}`) : '尚未生成'
    if (!isPerAgentConnection(connection)) {
      if (!credential) return credentialKinds.length > 0 ? '未录入' : '无需凭据'
      return lines(labelIn(CredentialKindLabels, credential.kind), `录入于 ${formatDateTime(credential.setAt)}`)
    }
    const isTestable = state.definitionOf(connection)?.authScheme === 'json_login'
    return lines(
      '每个员工各用自己的账号',
      ...boundEmployeeAccounts(connection).map(({ agentId, name, account }) => (
        <>
          {name}：{labelIn(AccountStatusLabels, account?.status ?? 'pending_auth')} · {lastTest(account)}{' '}
          {isTestable && account?.credential && (
            <SmallButton
              aria-label={`测试${name}的账号`}
              disabled={busy || status === 'disabled'}
              onClick={() => state.probeAccount(connection, agentId, name)}
            >
              测试
            </SmallButton>
          )}
        </>
      )),
      credential && '原共用账号仍在，没人在用；可在「编辑」里转给一名员工',
    )
  }

  function actionsOf(connection: EnterpriseConnection) {
    const off = connection.status === 'disabled'
    const button = (label: string, onClick: () => unknown, disabled = false) => (
      <SmallButton disabled={busy || disabled} onClick={onClick}>
        {label}
      </SmallButton>
    )
    const isTestable = connection.credential && !isPerAgentConnection(connection) && hasStandaloneTest(connection)
    return lines(
      <div className="kv-actions">
        {connection.type !== 'viridar' && button('编辑', () => onForm('edit', connection))}
        {connection.type !== 'viridar' && button('添加绑定', () => onForm('bind', connection), off)}
        {isTestable && button('测试', () => state.probe(connection), off)}
        {off ? button('启用', () => state.enable(connection)) : button('停用', () => state.disable(connection))}
      </div>,
      !listRoute && testAdvice(connection),
    )
  }

  return (
    <RecordTable
      label="企业连接"
      stacked={!listRoute}
      rows={connections}
      rowKey={({ id }) => id}
      empty="还没有连接。"
      below={(connection) => <BindingList state={state} connection={connection} />}
      columns={[
        { key: 'name', head: '连接', cell: nameOf },
        {
          key: 'address',
          head: '地址',
          width: '19%',
          cell: ({ managed, config, execution }) =>
            lines(
              managed ? '珂沃托管' : typed(connectionAddress({ config })),
              managed && connectionAddress({ config }),
              config.org && `组织 ${config.org}`,
              execution === 'computer' && `在${ExecutionLocationLabels.computer}上执行`,
            ),
        },
        {
          key: 'status',
          head: '配置与测试',
          cell: (connection) =>
            lines(
              <StandingPill {...standingOf(connection)} />,
              isPerAgentConnection(connection) ? '按员工账号测试，结果见凭据栏' : lastTest(connection),
            ),
        },
        { key: 'credentials', head: '凭据', cell: credentialsOf },
        { key: 'actions', head: '操作', width: 268, cell: actionsOf },
      ]}
    />
  )
}
