import { useState } from 'react'
import type { TestCleanupPreviewResult, TestCleanupSelection } from '@/core/api/platform/test-cleanup'
import { saveBlob } from '@/core/device/links'
import { errorMessage } from '@/core/errors'
import { toggled } from '@/core/rules/lists'
import { isDefinitiveFailure } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { TextField } from '@/ui/console/fields'
import { FieldGroup } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { Fact, Facts } from '@/ui/page/facts'
import { Fold } from '@/ui/page/fold'
import { TestCleanupApi } from '../api/test-cleanup'
import { RunStatusLabels } from '../employees/insight/run-texts'
import { useAction, useAnswer } from '../shared/hooks'
import { formatDateTime, labelIn } from '../shared/labels'
import { LoadState, Outcome } from '../shared/widgets'

const NOTHING: TestCleanupSelection = { groups: [], works: [], runs: [] }
const KINDS = [
  ['groups', '本轮已归档测试群（含消息）'],
  ['works', '本轮已结束工作'],
  ['runs', '本轮运行明细（保留运行头、费用及输入引用）'],
] as const

type Preview = TestCleanupPreviewResult & { backedUp: boolean; typed: string }

export function TestCleanupPreview({ projectId }: { projectId: string }) {
  const loaded = useAnswer(TestCleanupApi.candidates, projectId)
  const [selection, setSelection] = useState(NOTHING)
  const [preview, setPreview] = useState<Preview | null>(null)
  const { busy, error, notice, run, setNotice } = useAction(errorMessage)
  const candidates = loaded.data

  // Only a refusal ends a preview. After a lost answer, the same call again tells whether the deletion happened.
  const step = (work: () => Promise<void>) => () =>
    run('step', () =>
      work().catch((failure) => {
        if (isDefinitiveFailure(failure)) setPreview(null)
        throw failure
      }),
    )

  function pick(next: TestCleanupSelection) {
    setSelection(next)
    setPreview(null)
    setNotice(null)
  }
  async function makePreview() {
    setPreview(null)
    setPreview({ ...(await TestCleanupApi.preview(projectId, selection)), backedUp: false, typed: '' })
  }
  async function download(shown: Preview) {
    const backup = JSON.stringify(await TestCleanupApi.backup(shown.token), null, 2)
    saveBlob(new Blob([backup], { type: 'application/json' }), `test-cleanup-${shown.token}.json`)
    setPreview({ ...shown, backedUp: true })
  }
  async function apply({ token, typed }: Preview) {
    const { alreadyApplied, deleted, held } = await TestCleanupApi.apply(token, typed)
    pick(NOTHING)
    setNotice(
      `${alreadyApplied ? '此清单已经执行。' : `已清理 ${deleted} 行。`} ${held} 项有引用的数据保留；请继续核对记忆和正式功能。`,
    )
    loaded.reload()
  }

  return (
    <fieldset disabled={!!busy} className="kv-console-form">
      <LoadState of={loaded} />
      {candidates?.truncated && (
        <p className="kv-hint">每类只显示最近 100 项；需要更早数据时走仓库维护流程，不按日期批量删除。</p>
      )}
      {candidates &&
        KINDS.map(([kind, title]) => (
          <FieldGroup key={kind} label={title} hint={candidates[kind].length === 0 && '暂无可选数据'}>
            {candidates[kind].map((item) => (
              <Checkbox
                key={item.id}
                label={`${'title' in item ? item.title : labelIn(RunStatusLabels, item.status)} · ${item.id}${item.eligible ? '' : '（尚未结束或无明细）'}`}
                disabled={!item.eligible}
                checked={selection[kind].includes(item.id)}
                onCheckedChange={(on) => pick({ ...selection, [kind]: toggled(selection[kind], item.id, on) })}
              />
            ))}
          </FieldGroup>
        ))}
      <div className="kv-actions">
        <Button disabled={Object.values(selection).flat().length === 0} onClick={step(makePreview)}>
          预览并生成备份
        </Button>
      </div>
      <Outcome of={{ error, notice }} />
      {preview && (
        <section aria-label="清理预览" className="kv-note kv-section">
          <h3 className="kv-card-title">
            将清理 {preview.total} 行，保留 {preview.held.length} 项引用数据
          </h3>
          <Facts>
            {Object.entries(preview.counts).map(([table, rows]) => (
              <Fact key={table} label={table}>
                {rows} 行
              </Fact>
            ))}
          </Facts>
          {preview.held.length > 0 && (
            <Fold summary="查看保留原因">
              {preview.held.map(({ table, key, reason }, index) => (
                <p key={index}>
                  {table} · {JSON.stringify(key)}：{reason}
                </p>
              ))}
            </Fold>
          )}
          <p className="break-all">
            私有备份已写入并回读校验。SHA-256：{preview.sha256}。预览有效至 {formatDateTime(preview.expiresAt)}。
          </p>
          <div className="flex flex-wrap items-end gap-3">
            <Button onClick={step(() => download(preview))}>下载备份</Button>
            <TextField
              data-kept
              label={`核对清单后输入测试项目编号 ${projectId}`}
              value={preview.typed}
              onChange={(text) => setPreview({ ...preview, typed: text })}
            />
            <Button
              variant="danger"
              disabled={!preview.backedUp || preview.typed !== projectId || preview.total === 0}
              onClick={step(() => apply(preview))}
            >
              {busy ? '正在处理…' : '按预览清理'}
            </Button>
          </div>
        </section>
      )}
    </fieldset>
  )
}
