import { useState } from 'react'
import type { WorkControl, WorkItem } from '@/core/api/work/work-items'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { isStopUnconfirmed, workItemStatusKey } from '@/core/rules/work/work-items'
import { Button } from '@/ui/button'
import { CardHead } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { ControlButtons, useWorkControl } from './control'
import { EmployeeFace } from './sessions-card'

export function WorkItemControlCard({
  item,
  control,
  onDone,
}: {
  item: WorkItem
  control: WorkControl
  onDone(): void
}) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const { canControl, runningRuns, resumesTo, pausedAt } = control
  const [stopMarks, setStopMarks] = useState<Record<string, number>>({})
  const actions = useWorkControl(item.id, {
    onDone,
    onStopAsked(runId) {
      const ids = runId ? [runId] : runningRuns.map(({ id }) => id)
      setStopMarks((marks) => ({ ...marks, ...Object.fromEntries(ids.map((id) => [id, Date.now()])) }))
    },
  })

  return (
    <section>
      <CardHead title={t('wi.ctl.title')} />
      {item.status === 'paused' && resumesTo && (
        <p>{t('wi.ctl.pausedNote', { when: ago(pausedAt ?? ''), status: t(workItemStatusKey(resumesTo)) })}</p>
      )}
      {canControl ? (
        <ControlButtons status={item.status} hasRuns={runningRuns.length > 0} control={actions} />
      ) : (
        <p className="kv-hint">{t('wi.ctl.noPermission')}</p>
      )}
      <p role="status" className="empty:hidden">
        {actions.resultLine}
      </p>
      {actions.error && <FieldError>{actions.error}</FieldError>}
      <h3 className="kv-label-small">{t('wi.ctl.running')}</h3>
      {runningRuns.length === 0 && <p className="kv-none">{t('wi.ctl.noRunning')}</p>}
      {runningRuns.map(({ id, agentId, agentName, startedAt }) => (
        <div key={id} className="kv-row kv-row-flush">
          <EmployeeFace id={agentId} />
          <span className="kv-row-main">
            {agentName ?? agentId}
            <span className="kv-row-meta">{t('wi.ctl.runSince', { when: ago(startedAt) })}</span>
            {isStopUnconfirmed(stopMarks[id], Date.now()) && (
              <small role="alert" className="kv-text-amber">
                {t('wi.ctl.stopUnconfirmed')}
              </small>
            )}
          </span>
          {canControl && (
            <Button size="small" disabled={actions.busy} onClick={() => actions.stop(id)}>
              {t('wi.ctl.stopRun')}
            </Button>
          )}
        </div>
      ))}
      <p className="kv-hint">{t('wi.ctl.note')}</p>
    </section>
  )
}
