import { useState } from 'react'
import type { ConflictChoices, EmployeeChangePreview } from '@/core/api/platform/employees'
import { Button } from '@/ui/button'
import { Toggle } from '@/ui/forms/toggle'
import { reveal } from '@/ui/reveal'
import type { ChangeOptions } from '../../api/employees'
import type { ConsoleAction } from '../../shared/hooks'
import { UpgradePreview } from './upgrade-preview'

interface ChangeStepsProps {
  action: ConsoleAction
  name: string
  /** Whether there is enough to preview. */
  ready: boolean
  /** Takes the old preview away before the new one is there. */
  startsOver?: boolean
  texts: Record<'verb' | 'preview' | 'applying' | 'title' | 'question' | 'apply', string>
  send(dryRun: boolean, options: ChangeOptions & { confirmUnrelated?: boolean }): Promise<EmployeeChangePreview>
  onApplied(): void
}

/** Preview, decide, confirm. Give it a `key` made of what is to be changed: a preview holds for nothing else. */
export function ChangeSteps({ action, name, ready, startsOver, texts, send, onApplied }: ChangeStepsProps) {
  const [preview, setPreview] = useState<EmployeeChangePreview | null>(null)
  const [confirming, setConfirming] = useState(false)
  const [confirmUnrelated, setConfirmUnrelated] = useState(false)
  const confirmable = preview?.previewToken && (!preview.unrelated || confirmUnrelated)
  const applying = action.busy === name

  const dryRun = (conflictChoices?: ConflictChoices) =>
    action.run(`${name}-preview`, async () => {
      if (startsOver && !conflictChoices) setPreview(null)
      setPreview(await send(true, { conflictChoices }))
      setConfirming(false)
      if (!conflictChoices) setConfirmUnrelated(false)
    })

  async function apply({ previewToken, choices }: EmployeeChangePreview) {
    const applied = await action.run(name, () =>
      send(false, { previewToken, conflictChoices: choices, confirmUnrelated }),
    )
    setPreview(null)
    if (applied) onApplied()
  }

  return (
    <>
      <div className="kv-actions">
        <Button disabled={!ready} onClick={() => dryRun()}>
          {action.busy === `${name}-preview` ? '生成预览中…' : texts.preview}
        </Button>
      </div>
      {preview && (
        <>
          <UpgradePreview
            preview={preview}
            verb={texts.verb}
            onChoose={(path, choice) => dryRun({ ...preview.choices, [path]: choice })}
          />
          {preview.unrelated && (
            <Toggle
              label="目标模板与当前模板没有派生关系（不是同一岗位的通用版与专属版）。我确认要把这名员工换成另一个岗位。"
              checked={confirmUnrelated}
              onCheckedChange={(checked) => {
                setConfirmUnrelated(checked)
                setConfirming(false)
              }}
            />
          )}
          <div className="kv-actions">
            <Button
              variant={confirming ? 'plain' : 'primary'}
              disabled={!confirmable}
              onClick={() => setConfirming(true)}
            >
              {applying ? texts.applying : `确认${texts.verb}`}
            </Button>
          </div>
          {confirming && (
            <section ref={reveal} aria-label={texts.title} className="kv-note kv-note-warn">
              <b>{texts.title}</b>
              <p>{texts.question}</p>
              <div className="kv-actions">
                <Button variant="primary" onClick={() => apply(preview)}>
                  {applying ? texts.applying : texts.apply}
                </Button>
                <Button onClick={() => setConfirming(false)}>取消</Button>
              </div>
            </section>
          )}
        </>
      )}
    </>
  )
}
