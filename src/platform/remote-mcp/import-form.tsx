import { useState } from 'react'
import type { ConnectorTool, RemoteMcpInspection, RemoteMcpSnapshot } from '@/core/api/platform/connections'
import { errorMessage } from '@/core/errors'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { Pill } from '@/ui/console/pill'
import { FormField } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { IconChevronRight } from '@/ui/icons'
import { reveal } from '@/ui/reveal'
import type { Column } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { SourceInput } from '../shared/files'
import { ConsoleForm, SubmitRow } from '../shared/form'
import { useAction } from '../shared/hooks'
import { lines, RecordTable } from '../shared/records'
import { useFields } from '../shared/use-fields'
import { Outcome, SmallButton } from '../shared/widgets'
import {
  anotherId,
  describeDrift,
  draftFrom,
  filledFromJson,
  planImport,
  ToolRiskOptions,
  withRisk,
} from './import-rules'
import { PresetFace, type RemoteMcpPreset } from './presets'

const SAMPLE =
  '{ "mcpServers": { "erp": {\n  "url": "https://mcp.example.com/mcp",\n  "headers": { "Authorization": "Bearer …" }\n} } }'

export const TOOL_COLUMN: Column<ConnectorTool> = {
  key: 'tool',
  head: '工具',
  cell: ({ id, label }) => lines(label, id),
}
export const DESCRIPTION_COLUMN: Column<ConnectorTool> = {
  key: 'description',
  head: '说明',
  cell: ({ description }) => description || null,
}

interface RemoteMcpImportFormProps {
  preset: RemoteMcpPreset
  snapshots: RemoteMcpSnapshot[]
  onSaved(message: string): void
  onClose(): void
}

export function RemoteMcpImportForm({ preset, snapshots, onSaved, onClose }: RemoteMcpImportFormProps) {
  const action = useAction()
  const { fields: draft, edit, field } = useFields(() => draftFrom(preset))
  const [advanced, setAdvanced] = useState(preset.custom === true)
  /** Its tools carry the levels that were chosen for them. */
  const [inspection, setInspection] = useState<RemoteMcpInspection>()
  const busy = Boolean(action.busy)
  const plan = planImport(draft, snapshots, inspection?.endpointUrl)

  function fillFromJson() {
    action.setError(null)
    try {
      edit(filledFromJson(draft.json))
      setInspection(undefined)
    } catch (failure) {
      action.setError(errorMessage(failure) || 'JSON 解析失败')
    }
  }

  const inspect = () =>
    action.run('inspect', async () => setInspection(await PlatformAdminApi.inspectRemoteMcp(plan.inspection)))

  const save = (reviewed: RemoteMcpInspection) =>
    action.run('save', async () => {
      const { snapshot } = await PlatformAdminApi.saveRemoteMcpSnapshot(plan.snapshotOf(reviewed))
      onSaved(`「${snapshot.name}」已接入并发布为企业连接器，现在可以去「企业连接」绑定给数字员工。`)
    })

  const riskColumn: Column<ConnectorTool> = {
    key: 'risk',
    head: '权限分级',
    width: 210,
    cell: (tool) => (
      <Select
        ariaLabel={`${tool.label}的权限分级`}
        disabled={busy}
        options={ToolRiskOptions}
        value={tool.risk}
        onValueChange={(risk) => setInspection((held) => held && withRisk(held, tool.id, risk))}
      />
    ),
  }

  return (
    <ConsoleDrawer
      wide
      title={`接入 ${preset.title}`}
      sub="拉取工具清单并审核权限，保存后自动开放给企业连接绑定"
      busy={action.busy === 'save'}
      onClose={onClose}
    >
      <div className="kv-console-form" data-unsaved={inspection && true}>
        <Outcome of={action} />
        <ConsoleForm label="连接远程 MCP" busy={busy} onSubmit={inspect}>
          {preset.custom ? (
            <>
              <TextField label="应用名称" required maxLength={100} placeholder="例如：企业 ERP" {...field('name')} />
              <TextField
                label="远程 MCP 地址（HTTPS）"
                type="url"
                required
                placeholder="https://mcp.example.com/mcp"
                {...field('endpointUrl')}
              />
            </>
          ) : (
            <div className="kv-note kv-app-face">
              <PresetFace preset={preset} />
            </div>
          )}
          <TextField
            label="访问令牌（仅用于本次拉取工具清单，不会保存）"
            type="password"
            autoComplete="new-password"
            placeholder="如果服务需要鉴权请粘贴 Bearer Token，公开服务可留空"
            {...field('token')}
          />
          <div className="kv-fold">
            <button type="button" aria-expanded={advanced} onClick={() => setAdvanced(!advanced)}>
              <IconChevronRight />
              {advanced ? '收起高级配置 / 粘贴 JSON' : '高级配置 / 粘贴 mcpServers JSON'}
            </button>
          </div>
          {advanced && (
            <>
              <FormField label="粘贴标准 mcpServers JSON（常见 AI 桌面与编程工具通用的格式）">
                <SourceInput
                  rows={4}
                  placeholder={SAMPLE}
                  value={draft.json}
                  onChange={({ target }) => edit({ json: target.value })}
                />
              </FormField>
              {draft.json.trim() && (
                <div className="kv-actions">
                  <SmallButton onClick={fillFromJson}>解析 JSON 填入</SmallButton>
                </div>
              )}
              <div className="kv-console-fields">
                <TextField label="内部标识（ID）" value={draft.id} onChange={(id) => edit(anotherId(id))} />
                <TextField
                  label="版本号"
                  type="number"
                  min={1}
                  value={plan.version}
                  onChange={(version) => edit({ version })}
                />
                <ChoiceField
                  label="鉴权方式"
                  choices={{ bearer: 'Bearer Token', none: '无需鉴权' }}
                  {...field('authScheme')}
                />
              </div>
              {!preset.custom && <TextField label="HTTPS 地址" type="url" {...field('endpointUrl')} />}
            </>
          )}
          <SubmitRow variant={inspection ? 'plain' : 'primary'} disabled={!draft.endpointUrl.trim()}>
            {action.busy === 'inspect' ? '正在连接并拉取工具…' : '连接并拉取工具列表'}
          </SubmitRow>
        </ConsoleForm>
        {inspection && (
          <section ref={reveal} className="kv-section">
            <h3 className="kv-card-title">
              审核工具权限（共 {inspection.compiled.tools.length} 个）
              <Pill tone="amber">默认写入均需审批</Pill>
            </h3>
            {inspection.drift && (
              <p className={inspection.drift.drifted ? 'kv-note kv-note-warn' : 'kv-note'}>
                {describeDrift(inspection.drift)}
              </p>
            )}
            <RecordTable
              label="审核工具权限"
              columns={[TOOL_COLUMN, DESCRIPTION_COLUMN, riskColumn]}
              rows={inspection.compiled.tools}
              rowKey={(tool) => tool.id}
              empty="这个应用没有工具。"
            />
            <div className="kv-actions">
              <Button variant="primary" disabled={busy} onClick={() => save(inspection)}>
                {action.busy === 'save' ? '上架中…' : '确认上架并开放给企业绑定'}
              </Button>
            </div>
          </section>
        )}
      </div>
    </ConsoleDrawer>
  )
}
