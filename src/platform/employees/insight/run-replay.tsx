import type { ReplayStep, RunProcess } from '@/core/api/platform/employees'
import { useBaseTranslate, useTranslateOr } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { Button } from '@/ui/button'
import { InfoNote } from '@/ui/info-note'
import { Fold } from '@/ui/page/fold'
import { PlatformAdminApi } from '../../api'
import { formatDateTime, labelIn } from '../../shared/labels'
import { ErrorBanner, StatusLine } from '../../shared/widgets'
import {
  formatMsDuration,
  formatRunUsage,
  formatStepTime,
  RunStatusLabels,
  RunStepKindLabels,
  stepFacts,
} from './run-texts'
import { useRecordedLook } from './use-recorded-look'

const REFUSALS = { work_process_not_granted: '企业已关闭「允许珂沃运维查看工作过程」，不能再打开这次运行。' }

export function RunReplay({ agentId, runId, onBack }: { agentId: string; runId: string; onBack(): void }) {
  const { data, error } = useRecordedLook(REFUSALS, PlatformAdminApi.runReplay, agentId, runId)
  return (
    <div className="kv-section">
      <Button autoFocus size="small" variant="ghost" className="justify-self-start" onClick={onBack}>
        ← 返回运行列表
      </Button>
      <ErrorBanner error={error} />
      {data ? <Process process={data} /> : <StatusLine>{!error && '正在加载这次运行…'}</StatusLine>}
    </div>
  )
}

function Process({ process: { run, ranOn, stepsReported, truncated, items } }: { process: RunProcess }) {
  const t = useBaseTranslate()
  const translateOr = useTranslateOr()
  return (
    <>
      <div>
        <h3 className="kv-row-title">
          {dotted(
            formatDateTime(run.startedAt),
            labelIn(RunStatusLabels, run.status),
            formatMsDuration(run.durationMs),
          )}
        </h3>
        <p className="kv-hint">
          {dotted(
            run.blueprintId ? `模板 ${run.blueprintId} v${run.blueprintVersion}` : '模板版本未记录',
            `模型用量 ${formatRunUsage(run)}`,
            run.workItemId && `工作项 ${run.workItemId}`,
          )}
        </p>
      </div>
      {run.summary && (
        <p>
          <b className="kv-label">员工的总结：</b>
          {run.summary}
        </p>
      )}
      {run.failureKind && (
        <p>
          <b className="kv-label">{t('runFailureKind.label')}</b>
          {translateOr(`runFailureKind.${run.failureKind}`, run.failureKind)}
        </p>
      )}
      {run.error && <pre className="kv-raw kv-text-red">{run.error}</pre>}
      {ranOn === 'computer' && (
        <InfoNote>
          {stepsReported
            ? '这次运行在员工电脑上。工具步骤由电脑上报，只有标题、结果和耗时，不含参数和输出；'
            : '这次运行在员工电脑上，没有工具步骤记录（电脑的运行环境还不支持上报，或当时没开工作回放）；'}
          企业系统调用和发出的消息按运行的时间段匹配，标「约」。
        </InfoNote>
      )}
      {truncated.length > 0 && (
        <InfoNote tone="warn">
          {truncated.map((kind) => RunStepKindLabels[kind]).join('、')}记录太多，每类只显示前 200 条。
        </InfoNote>
      )}
      {items.length === 0 ? (
        <p className="kv-hint">这次运行没有留下步骤记录。</p>
      ) : (
        <ol className="kv-replay">
          {items.map((step, index) => (
            <ReplayStepItem key={`${step.at}:${index}`} step={step} />
          ))}
        </ol>
      )}
    </>
  )
}

function ReplayStepItem({ step }: { step: ReplayStep }) {
  const { at, kind, level, title, approximate, detail } = step
  return (
    <li data-level={level}>
      <p>
        <time dateTime={at}>
          {approximate && '约 '}
          {formatStepTime(at)}
        </time>{' '}
        <b className="kv-label">[{RunStepKindLabels[kind]}]</b> {title}
      </p>
      {detail.text && <p className="whitespace-pre-wrap">{detail.text}</p>}
      <p className="kv-hint">{dotted(...stepFacts(step))}</p>
      {detail.error && <pre className="kv-raw kv-text-red">{detail.error}</pre>}
      <Fold summary="原始数据（已脱敏）">
        <pre className="kv-raw">{JSON.stringify(detail, null, 2)}</pre>
      </Fold>
    </li>
  )
}
