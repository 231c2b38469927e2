import { useState } from 'react'
import type { CompanyRoutine } from '@/core/api/platform/companies'
import { formatClock } from '@/core/format/time'
import { lookUp } from '@/core/rules/values'
import { Button } from '@/ui/button'
import { Pill } from '@/ui/console/pill'
import { Select } from '@/ui/forms/select'
import { Segments } from '@/ui/segments'
import { PlatformAdminApi } from '../api'
import { useAction, useLoad } from '../shared/hooks'
import { formatDateTime, labelIn } from '../shared/labels'
import { lines, RecordTable, typed } from '../shared/records'
import { LoadState, Outcome, SectionCard } from '../shared/widgets'
import type { CompanyTabProps } from './use-company'

const RoutineKindLabels = {
  daily_brief: '每日工作简报',
  weekly_summary: '每周业务汇总',
  backlog_nudge: '待办与看板催办',
  custom: '自定义例行任务',
}
const WeekdayLabels = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']
const STATES = { active: ['green', '运行中'], paused: ['amber', '已暂停'] } as const
const PROMPT_SHOWN = 60

function routineScheduleText({ recurrence, startAt }: CompanyRoutine): string {
  if (!recurrence?.freq) return `单次 · ${formatDateTime(startAt)}`
  const { freq, interval = 1, byweekday = [] } = recurrence
  // Weekdays are stored as those of the UTC date, and the time is shown as the viewer's.
  const shift = new Date(startAt).getDay() - new Date(startAt).getUTCDay() + 7
  const weekdays = byweekday.map((day) => (WeekdayLabels[day] ? WeekdayLabels[(day + shift) % 7] : day)).join('、')
  const unit = lookUp({ daily: '天', weekly: weekdays ? `周（${weekdays}）` : '周', monthly: '月', yearly: '年' }, freq)
  return `${unit ? (interval > 1 ? `每 ${interval} ` : '每') + unit : freq} ${formatClock(startAt)}`
}

function TitleCell({ title, template, agentPrompt }: CompanyRoutine) {
  const prompt = agentPrompt ?? ''
  return (
    <>
      <span className="kv-actions">
        <b>{title}</b>
        <Pill tone="gray" dot={false}>
          {labelIn(RoutineKindLabels, template)}
        </Pill>
      </span>
      <small className="kv-wrap" title={prompt}>
        {prompt.length > PROMPT_SHOWN ? `${prompt.slice(0, PROMPT_SHOWN)}…` : prompt}
      </small>
    </>
  )
}

function targetText({ targetConversationId: id, targetConversationTitle: title }: CompanyRoutine): string {
  if (!id) return '私聊'
  return title ? `群聊：${title}` : `会话 ${id}`
}

export function RoutinesPanel({ companyId, detail: { members = [] } }: CompanyTabProps) {
  const loaded = useLoad(() => PlatformAdminApi.companyRoutines(companyId), [companyId])
  const { busy, error, notice, run } = useAction()
  const [filter, setFilter] = useState('all')
  const [transfer, setTransfer] = useState<{ id: string; ownerId: string } | null>(null)
  const routines = loaded.data?.routines ?? []
  const within = (key: string) => routines.filter(({ status }) => key === 'all' || status === key)
  const choices = Object.entries({ all: '全部', active: '运行中', paused: '已暂停' }).map(([key, label]) => ({
    key,
    label: `${label}（${loaded.data ? within(key).length : '—'}）`,
  }))

  async function change({ id, title }: CompanyRoutine, work: () => Promise<unknown>, outcome: string) {
    if (await run(id, () => work().then(loaded.reload), `例行任务「${title}」${outcome}。`))
      setTransfer((open) => (open?.id === id ? null : open))
  }

  function ownerCell(routine: CompanyRoutine) {
    const { id, ownerId, ownerName } = routine
    if (transfer?.id !== id) {
      return (
        <span className="kv-actions">
          {typed(ownerName ?? ownerId)}
          <Button
            size="small"
            variant="ghost"
            disabled={!!busy || members.length === 0}
            onClick={() => setTransfer({ id, ownerId })}
          >
            移交负责人
          </Button>
        </span>
      )
    }
    const options = [
      { value: '', label: '选择新负责人…' },
      ...members.map(({ userId, displayName, email }) => ({ value: userId, label: `${displayName}（${email}）` })),
    ]
    const handOver = () => PlatformAdminApi.transferRoutineOwner(companyId, id, transfer.ownerId)
    return (
      <span className="kv-actions">
        <Select
          inputSize="sm"
          ariaLabel="新负责人"
          options={options}
          value={transfer.ownerId}
          onValueChange={(chosen) => setTransfer({ id, ownerId: chosen })}
        />
        <Button
          size="small"
          variant="primary"
          disabled={!!busy || !transfer.ownerId}
          onClick={() => change(routine, handOver, '负责人已移交')}
        >
          确认
        </Button>
        <Button size="small" onClick={() => setTransfer(null)}>
          取消
        </Button>
      </span>
    )
  }

  function statusCell(routine: CompanyRoutine) {
    const state = lookUp<(typeof STATES)[keyof typeof STATES]>(STATES, routine.status)
    if (!state) return <Pill tone="gray">已完成</Pill>
    const [next, label, outcome] =
      routine.status === 'active'
        ? (['paused', '暂停', '已暂停'] as const)
        : (['active', '恢复', '已恢复运行'] as const)
    return (
      <span className="kv-actions">
        <Pill tone={state[0]}>{state[1]}</Pill>
        <Button
          size="small"
          disabled={!!busy}
          onClick={() => change(routine, () => PlatformAdminApi.setRoutineStatus(companyId, routine.id, next), outcome)}
        >
          {label}
        </Button>
      </span>
    )
  }

  return (
    <SectionCard
      title="例行任务（定时派发）"
      extra={<Segments label="按状态筛选" choices={choices} value={filter} onChange={setFilter} />}
    >
      <p className="kv-hint">
        查看企业下数字员工的周期任务，支持一键暂停/恢复，以及在负责人变动或离职时安全移交负责人。
      </p>
      <LoadState of={loaded} loading="正在加载例行任务…" />
      <Outcome
        overRows
        of={{ error: loaded.error ? null : error, notice }}
        onRetry={() => run('reload', loaded.reload)}
      />
      {loaded.data && (
        <RecordTable
          label="例行任务"
          rows={within(filter)}
          rowKey={(routine) => routine.id}
          empty={
            routines.length
              ? '当前筛选下没有例行任务。'
              : '这家企业还没有配置数字员工例行任务。企业成员可在「日历」中给数字员工安排定时任务。'
          }
          columns={[
            { key: 'title', head: '任务名称', cell: TitleCell },
            {
              key: 'who',
              head: '执行员工 / 目标会话',
              phoneLabel: '执行员工',
              cell: (routine) => lines(typed(routine.assigneeName ?? routine.assigneeId ?? '—'), targetText(routine)),
            },
            {
              key: 'when',
              head: '周期 / 最近执行',
              phoneLabel: '周期',
              cell: (routine) =>
                lines(
                  routineScheduleText(routine),
                  routine.lastFiredAt ? `最近执行 ${formatDateTime(routine.lastFiredAt)}` : '尚未执行',
                ),
            },
            { key: 'owner', head: '负责人', cell: ownerCell },
            { key: 'status', head: '状态 / 操作', phoneLabel: '状态', cell: statusCell },
          ]}
        />
      )}
    </SectionCard>
  )
}
