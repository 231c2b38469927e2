import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { StoppedRuns, WorkControlAction, WorkItemStatus } from '@/core/api/work/work-items'
import { failureText } from '@/core/format/failures'
import { useTranslate } from '@/core/i18n'
import { stopRunsResultLine, workControlErrorKey, workItemControlActions } from '@/core/rules/work/work-items'
import { Button } from '@/ui/button'
import { askConfirmation } from '@/ui/layers/prompts'
import { useRequest } from '@/ui/use-request'

interface Listeners {
  /** After every attempt. */
  onDone(): void
  /** One run was asked to stop, or without an id all of them. */
  onStopAsked?(runId?: string): void
}

type Result = StoppedRuns & { action?: WorkControlAction; wakes?: { queued: number } }

export function useWorkControl(workItemId: string, { onDone, onStopAsked }: Listeners) {
  const t = useTranslate()
  const { busy, error, run } = useRequest((failure) => failureText(t, failure, workControlErrorKey))
  const [result, setResult] = useState<Result>()

  function perform(step: () => Promise<Result | undefined>) {
    setResult(undefined)
    return run(async () => setResult(await step())).then(() => onDone())
  }
  const act = (action: WorkControlAction) =>
    perform(async () => {
      const question = { message: t('wi.ctl.cancelConfirm'), confirmLabel: t('wi.ctl.cancel'), destructive: true }
      if (action === 'cancel' && !(await askConfirmation(question))) return
      const answer = await extendedApi.controlWorkItem(workItemId, action)
      if (action !== 'resume') onStopAsked?.()
      return { ...answer, action }
    })
  function stop(runId?: string) {
    onStopAsked?.(runId)
    return perform(() => (runId ? extendedApi.stopRun(runId) : extendedApi.stopWorkItemRuns(workItemId)))
  }

  const { action, runs, wakes } = result ?? {}
  const line = runs && (!action || runs.requested > 0) && stopRunsResultLine(runs)
  const stopText = line && t(line.key, { n: line.n })
  const lines = [
    action && t(`wi.ctl.done.${action}`),
    stopText,
    wakes?.queued && t('wi.ctl.wakesDelivered', { n: wakes.queued }),
  ]
  return { busy, error, act, stop, stopLine: !action && stopText, resultLine: lines.filter(Boolean).join(' ') }
}

interface ControlButtonsProps {
  status: WorkItemStatus
  hasRuns: boolean
  control: ReturnType<typeof useWorkControl>
  /** In the rows of a table. */
  quiet?: boolean
}

export function ControlButtons({ status, hasRuns, control, quiet }: ControlButtonsProps) {
  const t = useTranslate()
  const look = { size: 'small', variant: quiet ? 'ghost' : 'plain', disabled: control.busy } as const
  return (
    <div className="kv-actions">
      {workItemControlActions(status).map((action) => (
        <Button
          key={action}
          {...look}
          variant={action === 'cancel' ? 'ghost-danger' : look.variant}
          onClick={() => control.act(action)}
        >
          {t(`wi.ctl.${action}`)}
        </Button>
      ))}
      {hasRuns && (
        <Button {...look} onClick={() => control.stop()}>
          {t('wi.ctl.stopRuns')}
        </Button>
      )}
    </div>
  )
}
