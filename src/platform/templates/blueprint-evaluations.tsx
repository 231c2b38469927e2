import { useEffect, useEffectEvent } from 'react'
import type { EvaluationVerdict } from '@/core/api/platform/rollout'
import { EVALUATION_LIMITS, type EvaluationSummary, summariseEvaluations } from '@/core/rules/platform/rollout'
import type { Tone } from '@/core/rules/tone'
import { lookUp } from '@/core/rules/values'
import { Button } from '@/ui/button'
import { ChoiceField, TextField } from '@/ui/console/fields'
import type { Column } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { ConsoleForm } from '../shared/form'
import { useAction, useAnswer } from '../shared/hooks'
import { formatDateTime, labelIn } from '../shared/labels'
import { lines, muted, RecordTable } from '../shared/records'
import { useFields } from '../shared/use-fields'
import { LoadState, Outcome, StandingPill, Subsection } from '../shared/widgets'

const EvaluationResultLabels = { pass: '通过', partial: '部分通过', fail: '不通过', not_run: '未执行' }
const TONES: Record<string, Tone> = { pass: 'green', partial: 'amber', fail: 'red' }

const COLUMNS: Column<EvaluationSummary['rows'][number]>[] = [
  { key: 'case', head: '规约', cell: ({ caseId }) => <code>{caseId}</code> },
  {
    key: 'verdict',
    head: '最新结论',
    cell: ({ latest }) =>
      latest ? (
        <StandingPill
          tone={lookUp(TONES, latest.verdict) ?? 'gray'}
          label={labelIn(EvaluationResultLabels, latest.verdict)}
        />
      ) : (
        muted('未记录')
      ),
  },
  {
    key: 'note',
    head: '备注 / 出处',
    cell: ({ latest }) => lines(latest?.note || muted('—'), latest?.runRef, latest?.runId && `运行 ${latest.runId}`),
  },
  { key: 'at', head: '记录时间', cell: ({ latest }) => latest && formatDateTime(latest.recordedAt) },
]

interface BlueprintEvaluationsProps {
  id: string
  version: number
  caseIds: string[]
  onSummary(summary: EvaluationSummary): void
}

export function BlueprintEvaluations({ id, version, caseIds, onSummary }: BlueprintEvaluationsProps) {
  const loaded = useAnswer(PlatformAdminApi.evaluations, id, version)
  const summary = summariseEvaluations(caseIds, loaded.data?.evaluations ?? [])
  const tell = useEffectEvent(() => onSummary(summary))
  useEffect(() => {
    if (loaded.data) tell()
  }, [loaded.data])

  const form = useFields(() => ({ caseId: '', verdict: 'pass' as EvaluationVerdict, note: '', runId: '', runRef: '' }))
  const { busy, error, notice, run } = useAction()

  async function record() {
    const { caseId, verdict, note, runRef, runId } = form.fields
    const filled = (text: string) => text.trim() || undefined
    const body = { caseId, verdict, note: filled(note), runRef: filled(runRef), runId: filled(runId) }
    const send = () => PlatformAdminApi.recordEvaluation(id, version, body).then(loaded.reload)
    if (await run('record', send, '已记录。')) form.edit({ note: '', runId: '' })
  }

  const text = (name: keyof typeof EVALUATION_LIMITS, label: string, placeholder: string, className?: string) => (
    <TextField
      label={label}
      className={className}
      placeholder={placeholder}
      maxLength={EVALUATION_LIMITS[name]}
      {...form.field(name)}
    />
  )

  return (
    <Subsection
      title={`验收记录 · ${loaded.data ? summary.passed : '—'}/${summary.total} 条通过`}
      hint="每条规约取最近一次结论。只记结论和备注，不要贴员工回复原文（可能含客户材料）；原始记录的位置写在「出处」里。"
    >
      <LoadState of={loaded} />
      {caseIds.length === 0 ? (
        <p>这个版本没有声明验收用例。</p>
      ) : (
        <>
          {(loaded.data || !loaded.error) && (
            <RecordTable
              label="验收记录"
              columns={COLUMNS}
              rows={loaded.data && summary.rows}
              rowKey={(row) => row.caseId}
              empty=""
            />
          )}
          <Outcome of={{ error, notice }} />
          <ConsoleForm label="记录验收结果" busy={!!busy} onSubmit={record}>
            <div className="grid gap-3 sm:grid-cols-2">
              <ChoiceField
                label="规约"
                none="请选择"
                choices={caseIds.map((value) => [value, value])}
                {...form.field('caseId')}
              />
              <ChoiceField label="结论" choices={EvaluationResultLabels} {...form.field('verdict')} />
              {text('note', '备注', '判定依据，一两句', 'col-span-full')}
              {text('runId', '运行编号', '可选：被验收的那次运行（必须用的是这个版本）')}
              {text('runRef', '出处', '例如 audit 文档路径')}
            </div>
            <div className="kv-actions">
              <Button type="submit" busy={!!busy} disabled={!form.fields.caseId}>
                {busy ? '记录中…' : '记录结果'}
              </Button>
            </div>
          </ConsoleForm>
        </>
      )}
    </Subsection>
  )
}
