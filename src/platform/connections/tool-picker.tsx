import { useState } from 'react'
import type { ConnectorTool } from '@/core/api/platform/connections'
import { toggled } from '@/core/rules/lists'
import { Badge } from '@/ui/badge'
import { SearchField } from '@/ui/forms/search-field'
import { Checkbox } from '@/ui/forms/toggle'
import { lines } from '../shared/records'
import { SmallButton } from '../shared/widgets'
import { addMissingIds, removeIds, toolMatchesFilter } from './connection-texts'

const TOOL_FILTER_THRESHOLD = 12

interface ToolPickerProps {
  tools: ConnectorTool[]
  /** Whether each call of it waits for an approval. */
  isGated(tool: ConnectorTool): boolean
  chosen: string[]
  onChange(chosen: string[]): void
}

export function ToolPicker(props: ToolPickerProps) {
  const { tools, chosen } = props
  const [filter, setFilter] = useState('')
  return (
    <>
      {tools.length > TOOL_FILTER_THRESHOLD && (
        <div className="kv-tool-head">
          <SearchField label="筛选工具" placeholder="按名称或工具 id 筛选" value={filter} onValueChange={setFilter} />
          <span className="kv-hint">
            已选 {chosen.length} / {tools.length}
          </span>
        </div>
      )}
      <ToolGroup {...props} name="只读" filter={filter} tools={tools.filter(({ risk }) => risk === 'read')} />
      <ToolGroup {...props} name="写入 / 需审批" filter={filter} tools={tools.filter(({ risk }) => risk !== 'read')} />
    </>
  )
}

function ToolGroup({
  name,
  filter,
  tools,
  isGated,
  chosen,
  onChange,
}: ToolPickerProps & { name: string; filter: string }) {
  if (tools.length === 0) return null
  const shown = tools.filter((tool) => toolMatchesFilter(tool, filter))
  const ids = shown.map(({ id }) => id)
  const gated = tools.filter(isGated).length
  const isChosen = (id: string) => chosen.includes(id)
  const extent = filter.trim() && '筛选结果'
  const kindOf = (tool: ConnectorTool) => (isGated(tool) ? '每次需审批' : tool.risk === 'read' ? '只读' : '写入')

  return (
    <fieldset aria-label={`${name}工具`} className="kv-section">
      <div className="kv-tool-head">
        <b>{name}</b>
        <span className="kv-hint">
          已选 {tools.filter(({ id }) => isChosen(id)).length} / {tools.length}
        </span>
        {gated > 0 && <Badge tone="amber">{gated < tools.length && `${gated} 个`}每次需审批</Badge>}
        <div className="kv-actions ml-auto">
          <SmallButton
            variant="ghost"
            disabled={ids.every(isChosen)}
            onClick={() => onChange(addMissingIds(chosen, ids))}
          >
            全选{extent}
          </SmallButton>
          <SmallButton variant="ghost" disabled={!ids.some(isChosen)} onClick={() => onChange(removeIds(chosen, ids))}>
            全不选{extent}
          </SmallButton>
        </div>
      </div>
      {shown.length === 0 && <p className="kv-hint">没有符合筛选的工具。</p>}
      <div className="kv-record-checks kv-tool-checks">
        {shown.map((tool) => (
          <Checkbox
            key={tool.id}
            label={<span>{lines(tool.label, `${tool.id} · ${kindOf(tool)}`)}</span>}
            checked={isChosen(tool.id)}
            onCheckedChange={(checked) => onChange(toggled(chosen, tool.id, checked))}
          />
        ))}
      </div>
    </fieldset>
  )
}
