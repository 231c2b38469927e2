import type { Message } from '@/core/chat/message'
import { Badge } from '@/ui/badge'

export function ToolCallChip({ msg: { tool } }: { msg: Message }) {
  if (!tool) return null
  const icon = tool.icon || 'web'
  return (
    <div className="kv-tool">
      <header>
        <span className="kv-tool-icon" data-icon={icon} aria-hidden>
          {icon === 'github' ? '▲' : icon.charAt(0).toUpperCase()}
        </span>
        <span className="kv-cut">
          <b>{tool.name}</b>
          {tool.arg && ` · ${tool.arg}`}
        </span>
        {tool.status && (
          <Badge tone="green" compact>
            <span className="kv-cut">{tool.status}</span>
          </Badge>
        )}
      </header>
      {tool.detail && <pre>{tool.detail}</pre>}
    </div>
  )
}
