import { useState } from 'react'
import type { BlueprintStatus, BlueprintVersion } from '@/core/api/platform/templates'
import { dotted } from '@/core/rules/lists'
import type { EvaluationSummary } from '@/core/rules/platform/rollout'
import { Button } from '@/ui/button'
import { ChoiceField } from '@/ui/console/fields'
import { InfoNote } from '@/ui/info-note'
import { Fact, Facts } from '@/ui/page/facts'
import { Fold } from '@/ui/page/fold'
import { PlatformAdminApi } from '../api'
import { useAction, useAnswer } from '../shared/hooks'
import { statusLabel } from '../shared/labels'
import { LoadState, Outcome, SectionCard } from '../shared/widgets'
import { BlueprintContentView } from './blueprint-content-view'
import { BlueprintEvaluations } from './blueprint-evaluations'

export function BlueprintVersionView({ row, onChanged }: { row: BlueprintVersion; onChanged(): void }) {
  const { id, version } = row
  const loaded = useAnswer(PlatformAdminApi.blueprint, id, version)
  const [summary, setSummary] = useState<EvaluationSummary | null>(null)
  const [chosen, setChosen] = useState<BlueprintStatus | ''>('')
  const { busy, error, notice, run } = useAction()
  const blueprint = loaded.data?.blueprint
  const { status } = blueprint ?? row
  const offered: BlueprintStatus[] = status === 'draft' ? ['active', 'retired'] : ['active', 'deprecated', 'retired']

  async function move() {
    if (!chosen || chosen === status) return
    const send = async () => {
      const newest = await PlatformAdminApi.blueprint(id, version)
      loaded.replace(newest)
      // The answer to a first attempt may have been lost.
      if (newest.blueprint.status === chosen) return
      // To retire is final: whoever took an active version for a draft decides again.
      if (newest.blueprint.status !== status) {
        onChanged()
        throw new Error('版本状态刚被改过，尚未调整。请核对后再确认。')
      }
      await PlatformAdminApi.blueprintStatus(id, version, chosen)
      await loaded.reload()
    }
    if (!(await run('status', send, '版本状态已更新。'))) return
    setChosen('')
    onChanged()
  }

  return (
    <>
      <LoadState of={loaded} loading="正在加载版本内容…" />
      {blueprint && (
        <>
          <p className="kv-hint">{dotted(`模板 ${id}`, `v${version}`, statusLabel(status))}</p>
          <BlueprintContentView blueprint={blueprint} />
          <BlueprintEvaluations
            id={id}
            version={version}
            caseIds={blueprint.evaluationProfile.cases.flatMap((each) => (typeof each.id === 'string' ? each.id : []))}
            onSummary={setSummary}
          />
          <Fold summary="发布来源">
            <Facts className="mt-2">
              <Fact label="仓库">{blueprint.source?.repo ?? '未记录仓库来源'}</Fact>
              <Fact label="提交">{blueprint.source?.commit}</Fact>
              <Fact label="目录">{blueprint.source?.path}</Fact>
              <Fact label="内容摘要">{blueprint.checksum && <code>{blueprint.checksum}</code>}</Fact>
            </Facts>
          </Fold>
        </>
      )}
      <SectionCard title="版本状态">
        <p className="kv-hint">
          生效版本可供已获授权的企业交付或升级。草稿、停用和下线版本不能用于新交付；已有员工保持当前配置。下线是终态，不能重新启用。
        </p>
        <Outcome of={{ error, notice }} />
        <ChoiceField<BlueprintStatus | ''>
          label="调整为"
          none="请选择状态"
          className="max-w-60"
          value={chosen}
          choices={offered.map((each) => [each, statusLabel(each), each === status])}
          disabled={!!busy || !blueprint || status === 'retired'}
          onChange={setChosen}
        />
        {chosen === 'active' && summary && !summary.allPassed && (
          <InfoNote tone="warn" role="status">
            {`验收记录里还有 ${summary.total - summary.passed} 条规约未通过或未记录。激活不会被拦下，但请确认这是有意的。`}
          </InfoNote>
        )}
        {chosen && (
          <>
            <p>
              {chosen === 'active'
                ? '确认此版本已完成验收。激活后，所有已获得此模板授权的企业都可由平台交付或升级到该版本；不会自动升级已有员工。'
                : `将 v${version} 从「${statusLabel(status)}」调整为「${statusLabel(chosen)}」。已有员工和授权记录保留。`}
            </p>
            <div className="kv-actions">
              <Button variant="primary" busy={!!busy} disabled={loaded.loading} onClick={move}>
                {busy ? '更新中…' : '确认调整状态'}
              </Button>
              <Button disabled={!!busy} onClick={() => setChosen('')}>
                取消
              </Button>
            </div>
          </>
        )}
      </SectionCard>
    </>
  )
}
