import type { AiThread } from '@/core/api/work/work-items'
import { useRelativeTime } from '@/core/format/use-time'
import { lookUp } from '@/core/rules/values'
import { WORKSPACE_PROVIDERS } from '@/core/rules/work/projects'
import { useComputerPanel } from '@/core/stores/computer-panel'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { CardHead } from '@/ui/card'

const LINKED_AI_THREAD_STATUSES = {
  running: ['执行中', 'blue'],
  waiting_approval: ['待审批', 'amber'],
  completed: ['已完成', 'green'],
  failed: ['失败', 'red'],
  interrupted: ['已中断', 'gray'],
} as const

const LINKED_AI_THREAD_TOOLS = { ...WORKSPACE_PROVIDERS, claude: 'Claude', shell: 'Shell' }

export function WorkItemAiSessionsCard({ threads }: { threads: AiThread[] }) {
  return (
    <section lang="zh-CN">
      <CardHead title={`关联 AI 会话（${threads.length}）`} />
      {threads.map((thread) => (
        <ThreadRow key={thread.id} thread={thread} />
      ))}
    </section>
  )
}

function ThreadRow({ thread }: { thread: AiThread }) {
  const ago = useRelativeTime()
  const { threadId, tool, model, title, summary, agentId, agentName, workdir, computerId, updatedAt } = thread
  const [label, tone] = lookUp(LINKED_AI_THREAD_STATUSES, thread.status) ?? LINKED_AI_THREAD_STATUSES.running
  const open = (computerId: string) =>
    useComputerPanel
      .getState()
      .open({ computerId, agentId, name: agentName, initialTab: 't3code', initialSession: `t3:${threadId}` })
  return (
    <article className="kv-ai-thread">
      <header>
        <Badge dot tone={tone}>
          {label}
        </Badge>
        <Badge tone="gray">
          {lookUp(LINKED_AI_THREAD_TOOLS, tool) ?? tool ?? 'AI 工具'}
          {model && ` · ${model}`}
        </Badge>
        <b className="kv-cut">{title || `线程 ${threadId.slice(0, 8)}`}</b>
        {computerId && (
          <Button size="small" onClick={() => open(computerId)}>
            打开 AI 会话
          </Button>
        )}
      </header>
      {summary && <p className="line-clamp-2">{summary}</p>}
      <small>
        {agentName && <span>负责人：{agentName}</span>}
        {workdir && <code className="kv-cut">{workdir}</code>}
        {updatedAt && <span>{ago(updatedAt)}</span>}
      </small>
    </article>
  )
}
