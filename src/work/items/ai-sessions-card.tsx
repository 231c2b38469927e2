import type { AiThread } from '@/core/api/work/work-items'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { lookUp } from '@/core/rules/values'
import { WORKSPACE_PROVIDERS } from '@/core/rules/work/projects'
import { useComputerPanel } from '@/core/stores/computer-panel'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { CardHead } from '@/ui/card'

const LINKED_AI_THREAD_STATUSES = {
  running: ['wi.ai.running', 'blue'],
  waiting_approval: ['wi.ai.waiting_approval', 'amber'],
  completed: ['wi.ai.completed', 'green'],
  failed: ['wi.ai.failed', 'red'],
  interrupted: ['wi.ai.interrupted', 'gray'],
} as const

const LINKED_AI_THREAD_TOOLS = { ...WORKSPACE_PROVIDERS, claude: 'Claude', shell: 'Shell' }

export function WorkItemAiSessionsCard({ threads }: { threads: AiThread[] }) {
  const t = useTranslate()
  return (
    <section>
      <CardHead title={t('wi.ai.title', { n: threads.length })} />
      {threads.map((thread) => (
        <ThreadRow key={thread.id} thread={thread} />
      ))}
    </section>
  )
}

function ThreadRow({ thread }: { thread: AiThread }) {
  const t = useTranslate()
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
          {t(label)}
        </Badge>
        <Badge tone="gray">
          {lookUp(LINKED_AI_THREAD_TOOLS, tool) ?? tool ?? t('wi.ai.tool')}
          {model && ` · ${model}`}
        </Badge>
        <b className="kv-cut">{title || t('wi.ai.thread', { id: threadId.slice(0, 8) })}</b>
        {computerId && (
          <Button size="small" onClick={() => open(computerId)}>
            {t('wi.ai.open')}
          </Button>
        )}
      </header>
      {summary && <p className="line-clamp-2">{summary}</p>}
      <small>
        {agentName && <span>{t('wi.ai.owner', { name: agentName })}</span>}
        {workdir && <code className="kv-cut">{workdir}</code>}
        {updatedAt && <span>{ago(updatedAt)}</span>}
      </small>
    </article>
  )
}
