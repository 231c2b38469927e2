import { useState } from 'react'
import type {
  BindableEmployee,
  BindingRequest,
  ConnectorTool,
  ConnectorTypeSpec,
  EnterpriseConnection,
} from '@/core/api/platform/connections'
import { matchingSlots, mayBindDirectly, offeredTools } from '@/core/rules/platform/connections'
import { Button } from '@/ui/button'
import { AreaField, ChoiceField, TextField } from '@/ui/console/fields'
import { Toggle } from '@/ui/forms/toggle'
import { ConsoleForm, SubmitRow } from '../shared/form'
import { parseEntryList } from './connection-texts'
import { ToolPicker } from './tool-picker'

interface BindingFormProps {
  connection: EnterpriseConnection
  spec: ConnectorTypeSpec
  employees: BindableEmployee[]
  busy: boolean
  directConnectorsOn: boolean
  onSubmit(binding: BindingRequest, switchWebOff?: boolean): unknown
  onCancel(): void
}

export const BindingForm = (props: BindingFormProps) =>
  props.spec.binding === 'company' ? <CompanyBindingForm {...props} /> : <EmployeeBindingForm {...props} />

function useEntryList(label: string, placeholder?: string) {
  const [text, setText] = useState('')
  const field = <AreaField label={label} required rows={3} placeholder={placeholder} value={text} onChange={setText} />
  return [parseEntryList(text), field] as const
}

function CompanyBindingForm({ connection, busy, onSubmit, onCancel }: BindingFormProps) {
  const [kbIds, field] = useEntryList('知识库 ID（每行一个）')
  const title = `绑定到整个企业：${connection.name}`
  return (
    <ConsoleForm label={title} busy={busy} onSubmit={() => onSubmit({ agentId: null, scope: { kbIds } })}>
      <h3 className="kv-card-title">{title}</h3>
      {field}
      <SubmitRow disabled={kbIds.length === 0} onCancel={onCancel}>
        建立绑定
      </SubmitRow>
    </ConsoleForm>
  )
}

function EmployeeBindingForm(props: BindingFormProps) {
  const { connection, spec, employees, busy, directConnectorsOn, onSubmit, onCancel } = props
  const [choice, setChoice] = useState({ agentId: '', slot: '', tools: [] as string[] })
  const [alias, setAlias] = useState(connection.defaultAlias ?? '')
  const [webOff, setWebOff] = useState(true)
  const [repos, reposField] = useEntryList('仓库（owner/name，每行一个）', 'acme/app-server')

  const title = `绑定员工：${connection.name}`
  const lacksSlot = (employee: BindableEmployee) => matchingSlots(employee, connection).length === 0
  const candidates = employees.filter(
    (each) => !lacksSlot(each) || mayBindDirectly(each, connection, directConnectorsOn),
  )
  const employee = candidates.find(({ id }) => id === choice.agentId) ?? candidates[0]
  if (!employee) {
    const kind = connection.definition ? `${connection.definition.id} 的` : `${spec.label} `
    return (
      <section aria-label={title} className="kv-console-form">
        <h3 className="kv-card-title">{title}</h3>
        <p className="kv-hint">
          {`没有员工的模板版本声明了 ${kind}连接${directConnectorsOn ? '或直绑资格' : ''}。先发布带 requires.connections（或通用底座直绑资格）的模板版本并升级员工。`}
        </p>
        <div className="kv-actions">
          <Button onClick={onCancel}>取消</Button>
        </div>
      </section>
    )
  }

  const { id: agentId } = employee
  const slots = matchingSlots(employee, connection)
  /** None in a direct binding. */
  const slot = slots.find((each) => each.alias === choice.slot) ?? slots[0]
  const needsRepos = connection.type !== 'http'
  const isGated = ({ id, risk, approval }: ConnectorTool) =>
    slot ? approval === true || (risk !== 'read' && !slot.tools.includes(id)) : risk !== 'read'

  function submit() {
    const { tools } = choice
    const scope = needsRepos ? { repos } : {}
    if (slot) onSubmit({ agentId, slot: slot.alias, tools, scope })
    else onSubmit({ agentId, tools, scope: { mode: 'direct', alias: alias.trim() || undefined, ...scope } }, webOff)
  }

  return (
    <ConsoleForm label={title} busy={busy} onSubmit={submit}>
      <h3 className="kv-card-title">{title}</h3>
      <div className="kv-connection-fields">
        <ChoiceField
          label="员工"
          choices={candidates.map((each) => [
            each.id,
            `${each.name}（${each.blueprintId}@${each.blueprintVersion}${lacksSlot(each) ? ' · 直绑' : ''}）`,
          ])}
          value={agentId}
          onChange={(id) => id !== agentId && setChoice({ agentId: id, slot: '', tools: [] })}
        />
        {slot && slots.length > 1 && (
          <ChoiceField
            label="模板槽位"
            choices={slots.map((each) => [each.alias, each.alias])}
            value={slot.alias}
            onChange={(next) => next !== slot.alias && setChoice({ agentId, slot: next, tools: [] })}
          />
        )}
        {!slot && (
          <TextField
            label="直绑别名（alias）"
            placeholder={connection.defaultAlias ?? '如 erp'}
            value={alias}
            onChange={setAlias}
          />
        )}
      </div>
      {!slot && (
        <p className="kv-hint">
          <b className="kv-label">直绑审批提示：带教人可批该员工的外部写入</b>
          （除只读工具外默认一律需审批；资金/权限类仅企业负责人与管理员可批；首期不含 git_http）。
        </p>
      )}
      <fieldset aria-label="工具" className="kv-console-form">
        <p className="kv-hint">
          {slot
            ? `工具：可选该连接的全部工具（槽位「${slot.alias}」声明了 ${slot.tools.length} 个基线工具）；槽位外写入工具与受审工具每次调用均需审批。`
            : '直绑工具：除只读工具外均默认需审批（未开启审批时自动隐藏需审批工具）。'}
        </p>
        <ToolPicker
          key={`${agentId}:${slot?.alias}`}
          tools={offeredTools(spec, !slot)}
          isGated={isGated}
          chosen={choice.tools}
          onChange={(tools) => setChoice({ ...choice, tools })}
        />
      </fieldset>
      {!slot && (
        <Toggle
          label="同时关闭该员工的公网网页搜索与抓取工具（web）"
          description="建议项：仅关闭 web 搜索与抓取工具，底座升级时保持关闭"
          checked={webOff}
          onCheckedChange={setWebOff}
        />
      )}
      {needsRepos && reposField}
      <SubmitRow disabled={choice.tools.length === 0 || (needsRepos && repos.length === 0)} onCancel={onCancel}>
        建立绑定
      </SubmitRow>
    </ConsoleForm>
  )
}
