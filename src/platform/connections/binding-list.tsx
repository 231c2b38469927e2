import { useState } from 'react'
import type { ConnectionBinding, EnterpriseConnection } from '@/core/api/platform/connections'
import { dotted } from '@/core/rules/lists'
import { Badge } from '@/ui/badge'
import { IconChevronRight } from '@/ui/icons'
import { SmallButton } from '../shared/widgets'
import { splitToolsByRisk, toolSummaryText } from './connection-texts'
import type { Connections } from './use-connections'

const TOOL_GROUPS = [
  ['read', '只读', 'gray'],
  ['write', '写入 / 需审批', 'amber'],
  ['unknown', '当前定义里没有', 'red'],
] as const

interface BindingListProps {
  state: Connections
  connection: EnterpriseConnection
}

export function BindingList(props: BindingListProps) {
  const { bindings } = props.connection
  return (
    <div className="kv-bindings">
      <span className="kv-hint">绑定 · {bindings.length > 0 ? `${bindings.length} 条` : '无'}</span>
      <ul>
        {bindings.map((binding) => (
          <Binding key={binding.id} {...props} binding={binding} />
        ))}
      </ul>
    </div>
  )
}

function Binding({ state, connection, binding }: BindingListProps & { binding: ConnectionBinding }) {
  const [open, setOpen] = useState(false)
  const { agentId, agentName, tools, scope } = binding
  const who = agentId ? (agentName ?? agentId) : '全企业'
  const lists = splitToolsByRisk(tools, state.connectionSpec(connection)?.tools)
  return (
    <li>
      {tools.length > 0 ? (
        <span className="kv-fold">
          <button type="button" aria-expanded={open} onClick={() => setOpen(!open)}>
            <IconChevronRight />
            {who} · {toolSummaryText(lists)}
            <span className="kv-sr">，{open ? '收起' : '展开'}工具清单</span>
          </button>
        </span>
      ) : (
        <span>{dotted(who, scope.kbIds && `知识库 ${scope.kbIds.join('、')}`)}</span>
      )}
      {!connection.managed && (
        <SmallButton variant="ghost" disabled={state.busy} onClick={() => state.revokeBinding(binding)}>
          撤销
        </SmallButton>
      )}
      {agentId && connection.type !== 'viridar' && (
        <SmallButton
          variant="ghost"
          title="令牌疑似泄露或电脑转手时用：这名员工现有的连接器令牌全部失效，绑定不变，它的电脑会自动换新令牌。"
          disabled={state.busy}
          onClick={() => state.revokeTokens(agentId, who)}
        >
          作废令牌
        </SmallButton>
      )}
      {Boolean(scope.repos?.length) && <span className="kv-hint">仓库 {scope.repos?.join('、')}</span>}
      {TOOL_GROUPS.filter(([key]) => open && lists[key].length > 0).map(([key, name, tone]) => (
        <p key={key}>
          <span className="kv-hint">
            {name}（{lists[key].length}）
          </span>
          {lists[key].map(({ id, label }) => (
            <Badge key={id} tone={tone} title={id}>
              {label}
            </Badge>
          ))}
        </p>
      ))}
    </li>
  )
}
