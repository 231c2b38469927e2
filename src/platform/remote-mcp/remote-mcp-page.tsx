import { useState } from 'react'
import type { ConnectorTool, RemoteMcpSnapshot } from '@/core/api/platform/connections'
import { Card } from '@/ui/card'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { Pill } from '@/ui/console/pill'
import { PageHead } from '@/ui/page/page-head'
import type { Column } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { navigateConsole } from '../routing/navigation'
import { useAction, useLoad } from '../shared/hooks'
import { formatDateTime } from '../shared/labels'
import { RecordTable } from '../shared/records'
import { ConsoleView, ErrorBanner, Outcome, SmallButton, StatusLine, Subsection } from '../shared/widgets'
import { DESCRIPTION_COLUMN, RemoteMcpImportForm, TOOL_COLUMN } from './import-form'
import { toolRiskOption } from './import-rules'
import { PresetFace, type RemoteMcpPreset, RemoteMcpPresets } from './presets'
import './remote-mcp.css'

const RISK_COLUMN: Column<ConnectorTool> = {
  key: 'risk',
  head: '风险等级',
  cell: ({ risk }) => <Pill tone={toolRiskOption(risk).tone}>{toolRiskOption(risk).label}</Pill>,
}

const toConnections = () => navigateConsole({ page: 'connections' })

export function RemoteMcpPage() {
  const list = useLoad(PlatformAdminApi.remoteMcpSnapshots, [])
  const action = useAction()
  const [preset, setPreset] = useState<RemoteMcpPreset | null>(null)
  const [viewed, setViewed] = useState<RemoteMcpSnapshot | null>(null)
  const snapshots = (list.data?.snapshots ?? []).map((each) => ({
    ...each,
    toolsSnapshot: Array.isArray(each.toolsSnapshot) ? each.toolsSnapshot : [],
  }))

  async function toggle({ id, version, name, status }: RemoteMcpSnapshot) {
    const next = status === 'active' ? 'deprecated' : 'active'
    const request = () => PlatformAdminApi.setRemoteMcpSnapshotStatus(id, version, next)
    const notice = `「${name}」v${version} 已${next === 'active' ? '恢复生效' : '停用'}。`
    await action.run(`status:${id}:${version}`, () => request().then(list.reload), notice)
  }

  function onSaved(message: string) {
    setPreset(null)
    action.setError(null)
    action.setNotice(message)
    list.reload()
  }

  function cardOf(snapshot: RemoteMcpSnapshot) {
    const { id, version, name, status, toolsSnapshot, createdAt, endpointUrl } = snapshot
    const active = status === 'active'
    return (
      <Card key={`${id}:${version}`} aria-label={`${name} v${version}`} className="kv-section">
        <h4 className="kv-card-title">
          {name}
          <Pill tone="gray" dot={false}>
            v{version}
          </Pill>
          <Pill tone={active ? 'green' : 'gray'}>{active ? '生效' : '已停用'}</Pill>
        </h4>
        <p className="kv-hint">
          已审核 {toolsSnapshot.length} 个工具 · 更新于 {formatDateTime(createdAt)}
          <code>{endpointUrl}</code>
        </p>
        <div className="kv-actions">
          <SmallButton onClick={toConnections}>去企业绑定</SmallButton>
          <SmallButton onClick={() => setViewed(snapshot)}>查看工具</SmallButton>
          <SmallButton variant="ghost" disabled={Boolean(action.busy)} onClick={() => toggle(snapshot)}>
            {active ? '停用' : '启用'}
          </SmallButton>
        </div>
      </Card>
    )
  }

  return (
    <ConsoleView>
      <PageHead
        title="远程 MCP 应用"
        sub="点选下方常用应用或粘贴配置即可接入受控远程 MCP。审核工具权限后自动生成企业连接器，写入操作默认走人工审批。"
      />
      <ErrorBanner error={list.error} onRetry={list.reload} />
      <Outcome of={action} onRetry={() => action.run('reload', list.reload)}>
        <SmallButton onClick={toConnections}>前往企业连接绑定 →</SmallButton>
      </Outcome>
      <Subsection title="快速接入应用">
        <div className="kv-app-presets">
          {RemoteMcpPresets.map((each) => (
            <button key={each.key} type="button" className="kv-card kv-card-pad" onClick={() => setPreset(each)}>
              <PresetFace preset={each} />
              <span className="kv-link">接入此应用 →</span>
            </button>
          ))}
        </div>
      </Subsection>
      <Subsection title={`已接入的远程应用（${snapshots.length}）`}>
        <StatusLine>{!list.data && list.loading && '正在加载已接入应用…'}</StatusLine>
        {list.data?.snapshots.length === 0 && (
          <p className="kv-hint">暂未接入任何远程 MCP 应用，点击上方任意应用卡片即可开始。</p>
        )}
        <div className="kv-app-versions">{snapshots.map(cardOf)}</div>
      </Subsection>
      {viewed && (
        <ConsoleDrawer
          wide
          title={`${viewed.name} · 工具清单`}
          sub={`v${viewed.version} · ${viewed.endpointUrl}`}
          onClose={() => setViewed(null)}
        >
          <RecordTable
            label="工具清单"
            columns={[TOOL_COLUMN, RISK_COLUMN, DESCRIPTION_COLUMN]}
            rows={viewed.toolsSnapshot}
            rowKey={({ id }) => id}
            empty="这个应用没有工具。"
          />
        </ConsoleDrawer>
      )}
      {preset && (
        <RemoteMcpImportForm preset={preset} snapshots={snapshots} onSaved={onSaved} onClose={() => setPreset(null)} />
      )}
    </ConsoleView>
  )
}
