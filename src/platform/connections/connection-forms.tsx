import { type ReactNode, useState } from 'react'
import type {
  ConfigField,
  ConnectorDefinition,
  ConnectorTypeSpec,
  EnterpriseConnection,
} from '@/core/api/platform/connections'
import { definitionConnectorSpec } from '@/core/rules/platform/connections'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { ConsoleForm, SubmitRow } from '../shared/form'
import { labelIn } from '../shared/labels'
import { useFields } from '../shared/use-fields'
import { SectionCard } from '../shared/widgets'
import { CredentialKindLabels, employeeAccountStates } from './connection-texts'
import type { ConnectionDraft } from './edit-plan'

const EXECUTION_HINTS = {
  server: '地址用 https；客户系统只支持 HTTP 时，先给企业打开「企业系统允许 HTTP」开关再填 http:// 公网地址。',
  computer:
    '请求从绑定员工的电脑发出，地址可以是内网地址（如 http://192.168.1.20:8080）。内网地址可以用 HTTP，公网地址用 HTTP 仍要打开「企业系统允许 HTTP」开关。凭据加密保存在服务端，电脑只在登录时取用。企业需要打开「企业系统在员工电脑上执行」开关；员工必须在客户自有的电脑上（平台托管的机器不执行这类调用），且运行环境支持。',
}
const MOVE_HINTS = {
  server: ' 改回服务端执行会保留已录入的凭据；地址必须能从服务端访问，内网、本机地址会被拒绝。',
  computer: ' 换到员工电脑上执行会吊销企业已录入的凭据，企业需要重新录入。',
}

interface FormProps {
  title?: string
  /** Given when one is edited. */
  initial?: EnterpriseConnection
  busy: boolean
  onSubmit(draft: ConnectionDraft): Promise<boolean>
  onCancel?(): void
}

interface NewConnectionEntryProps {
  types: ConnectorTypeSpec[]
  definitions: ConnectorDefinition[]
  busy: boolean
  onSubmit(type: string, draft: ConnectionDraft): Promise<boolean>
}

export function NewConnectionEntry({ types, definitions, busy, onSubmit }: NewConnectionEntryProps) {
  const [chosen, setChosen] = useState('')
  const spec = types.find(({ type }) => type === chosen) ?? types[0]
  if (!spec) return null
  const form = { busy, onSubmit: (draft: ConnectionDraft) => onSubmit(spec.type, draft) }
  return (
    <SectionCard title="新建连接">
      <div className="kv-connection-fields">
        <ChoiceField
          label="类型"
          disabled={busy}
          choices={types.map(({ type, label }) => [type, label])}
          value={spec.type}
          onChange={setChosen}
        />
      </div>
      {spec.type !== 'http' ? (
        <BuiltInConnectionForm key={spec.type} spec={spec} {...form} />
      ) : definitions.length > 0 ? (
        <ConnectionForm definitions={definitions} {...form} />
      ) : (
        <p className="kv-hint">
          还没有已发布的连接器定义。先在模板仓库写好 connector.yaml，用 connector-publish 发布。
        </p>
      )}
    </SectionCard>
  )
}

/** The name and the configuration, which every connection has. */
function useBasics(initial: EnterpriseConnection | undefined, fields: ConfigField[], placeholder: string) {
  const [name, setName] = useState(initial?.name ?? '')
  const [values, setValues] = useState(initial?.config ?? {})
  const entries = fields.map(({ key }) => [key, values[key]?.trim() ?? ''] as const)
  return {
    draft: { name: name.trim(), config: Object.fromEntries(entries.filter(([, value]) => value)) },
    setValues,
    clear() {
      setName('')
      setValues({})
    },
    nameField: (
      <TextField label="名称" required maxLength={100} placeholder={placeholder} value={name} onChange={setName} />
    ),
    configFields: fields.map(({ key, label, required, kind }) => (
      <TextField
        key={key}
        label={required ? label : `${label}（选填）`}
        required={required}
        {...(kind === 'url' && { type: 'url', placeholder: 'https://' })}
        value={values[key] ?? ''}
        onChange={(value) => setValues({ ...values, [key]: value })}
      />
    )),
  }
}

interface FrameProps extends Omit<FormProps, 'onSubmit'> {
  label: string
  hint: ReactNode
  complete: boolean
  onSubmit(): void
  children: ReactNode
}

const Frame = ({ title, label, initial, busy, hint, complete, onSubmit, onCancel, children }: FrameProps) => (
  <ConsoleForm label={title ?? label} busy={busy} onSubmit={onSubmit}>
    {title && <h3 className="kv-card-title">{title}</h3>}
    <div className="kv-connection-fields">{children}</div>
    {hint && <p className="kv-hint">{hint}</p>}
    <SubmitRow disabled={!complete} onCancel={onCancel}>
      {busy ? '提交中…' : initial ? '保存' : '创建连接'}
    </SubmitRow>
  </ConsoleForm>
)

export function BuiltInConnectionForm({ spec, onSubmit, ...form }: FormProps & { spec: ConnectorTypeSpec }) {
  const { draft, clear, nameField, configFields } = useBasics(form.initial, spec.config, '如「研发 Gitea」')
  return (
    <Frame
      {...form}
      label="新建连接"
      hint="地址必须是 https，不能带账号、令牌或查询参数；凭据由企业单独录入。"
      complete={Boolean(draft.name)}
      onSubmit={async () => (await onSubmit(draft)) && clear()}
    >
      {nameField}
      {configFields}
    </Frame>
  )
}

export function ConnectionForm({ definitions, onSubmit, ...form }: FormProps & { definitions: ConnectorDefinition[] }) {
  const { initial } = form
  const [chosen, setChosen] = useState<{ id: string; version?: string } | undefined>(initial?.definition)
  const { fields, field, edit } = useFields(() => ({
    execution: initial?.execution ?? 'server',
    credentialMode: initial?.credentialMode ?? 'shared',
    heir: '',
  }))
  const { execution, credentialMode, heir } = fields
  const id = chosen?.id ?? definitions[0]?.id ?? ''
  const versions = definitions.filter((each) => each.id === id)
  const definition = versions.find(({ version }) => version === chosen?.version) ?? versions[0]
  const basics = useBasics(initial, definition ? definitionConnectorSpec(definition).config : [], '如「ERP」')
  const heirs =
    initial?.credential && credentialMode === 'per_agent'
      ? employeeAccountStates(initial).filter(({ hasCredential }) => !hasCredential)
      : []

  /** Another system has another address. */
  function changeDefinition(next: string) {
    if (next === id) return
    setChosen({ id: next })
    basics.setValues({})
  }

  async function submit() {
    if (!definition) return
    const handOverTo = heirs.find(({ agentId }) => agentId === heir)?.agentId
    const draft = { ...basics.draft, definition: { id, version: definition.version }, execution, credentialMode }
    if (!(await onSubmit({ ...draft, handOverTo }))) return
    basics.clear()
    edit({ execution: 'server', credentialMode: 'shared' })
  }

  const hint = definition && [
    `工具：${definition.tools.map(({ label }) => label).join('、')}。`,
    `凭据：${definition.credentialKinds.map((kind) => labelIn(CredentialKindLabels, kind)).join('、') || '无需凭据'}，由企业单独录入。`,
    EXECUTION_HINTS[execution],
    initial && initial.execution !== execution ? MOVE_HINTS[execution] : '',
  ]

  return (
    <Frame
      {...form}
      label="新建企业系统连接"
      hint={hint?.join('')}
      complete={Boolean(basics.draft.name && definition)}
      onSubmit={submit}
    >
      <ChoiceField
        label="连接器定义"
        disabled={Boolean(initial)}
        choices={[...new Map(definitions.map((each) => [each.id, `${each.name}（${each.id}）`]))]}
        value={id}
        onChange={changeDefinition}
      />
      <ChoiceField
        label="版本"
        choices={versions.map(({ version }) => [version, version])}
        value={definition?.version ?? ''}
        onChange={(version) => setChosen({ id, version })}
      />
      {basics.nameField}
      <ChoiceField
        label="执行位置"
        choices={{ server: '珂沃服务端（系统可从公网访问）', computer: '数字员工所在的电脑（系统只在客户内网）' }}
        {...field('execution')}
      />
      <ChoiceField
        label="账号"
        choices={{ shared: '所有员工共用一个账号', per_agent: '每个员工各用自己的账号（系统里能分清是谁做的）' }}
        {...field('credentialMode')}
      />
      {heirs.length > 0 && (
        <ChoiceField
          label="原共用账号转给"
          none="不转（企业给每名员工重新录入）"
          choices={heirs.map(({ agentId, name }) => [agentId, name])}
          {...field('heir')}
        />
      )}
      {basics.configFields}
    </Frame>
  )
}
