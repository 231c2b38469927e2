import { useState } from 'react'
import type { LiveVoiceCatalog, VoiceImportResult } from '@/core/api/platform/voices'
import { isRecord } from '@/core/rules/values'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ChoiceField } from '@/ui/console/fields'
import { FormField } from '@/ui/forms/form-field'
import { PlatformAdminApi } from '../api'
import { SourceInput } from '../shared/files'
import { useFields } from '../shared/use-fields'
import { ErrorBanner } from '../shared/widgets'
import { useVoiceAction, type VoiceDialogProps } from './voice-dialog'

const VOICE_IMPORT_SAMPLE = `[
  { "name": "沉稳女声", "description": "30 岁上下，沉稳干练", "engineVoiceId": "…", "gender": "female" }
]`
const LISTED_ERRORS = 20

function readRows(text: string): unknown {
  try {
    const value: unknown = JSON.parse(text)
    return isRecord(value) && 'voices' in value ? value.voices : value
  } catch {
    throw new Error('不是合法的 JSON。')
  }
}

export function VoiceImportDialog({ catalog, onDone, onClose }: VoiceDialogProps & { catalog: LiveVoiceCatalog }) {
  const { busy, error, run } = useVoiceAction()
  const [result, setResult] = useState<VoiceImportResult | null>(null)
  const { fields, field, edit } = useFields(
    () => ({ engineId: catalog.defaultEngineId, text: '' }),
    () => setResult(null),
  )

  const send = (dryRun?: true) =>
    run(async () => {
      const answer = await PlatformAdminApi.importLiveVoices(readRows(fields.text), {
        dryRun,
        engineId: fields.engineId,
      })
      if (dryRun || answer.errors.length > 0) setResult(answer)
      else onDone(`已导入：新增 ${answer.created} 个、更新 ${answer.updated} 个。`)
    })

  return (
    <ConsoleDrawer
      wide
      title="批量导入声音"
      sub="粘贴 JSON 列表（或带 voices 字段的对象）。同一引擎同一声音 id 已有的会更新名字、描述、性别和排序；有一行不对就整批都不导入。"
      busy={busy}
      footer={
        <>
          <Button disabled={busy || !fields.text.trim()} onClick={() => send(true)}>
            检查
          </Button>
          <Button variant="primary" disabled={busy || result?.errors.length !== 0} onClick={() => send()}>
            {busy ? '导入中…' : result ? `导入（新增 ${result.created}、更新 ${result.updated}）` : '先检查'}
          </Button>
        </>
      }
      onClose={onClose}
    >
      <fieldset disabled={busy} className="kv-console-form">
        <ChoiceField
          label="没写引擎的行用"
          className="max-w-60"
          choices={catalog.engines.map((value) => [value, value])}
          {...field('engineId')}
        />
        <FormField
          label="声音清单"
          hint="认得这些字段：name / style、description / summary、engineVoiceId / voice_id、engineId、gender（female、male、neutral 或 女、男、中性…）、enabled、sortOrder / no。"
        >
          <SourceInput
            rows={14}
            placeholder={VOICE_IMPORT_SAMPLE}
            value={fields.text}
            onChange={({ target }) => edit({ text: target.value })}
          />
        </FormField>
      </fieldset>
      <ErrorBanner error={error} />
      {result && <ImportReport {...result} />}
    </ConsoleDrawer>
  )
}

function ImportReport({ created, updated, errors, overwrites }: VoiceImportResult) {
  if (errors.length > 0)
    return (
      <div role="alert" className="kv-note kv-note-alarm">
        <b>有 {errors.length} 行不对，整批不会导入：</b>
        {errors.slice(0, LISTED_ERRORS).map(({ index, error }) => (
          <p key={index}>{`第 ${index + 1} 行：${error}`}</p>
        ))}
      </div>
    )
  return (
    <div role="status" className="kv-note kv-tone-green">
      <b>{`检查通过：将新增 ${created} 个、更新 ${updated} 个。`}</b>
      {overwrites?.map(({ previousName, name, engineId, engineVoiceId }) => (
        <p key={`${engineId}:${engineVoiceId}`}>
          {previousName === name ? name : `${previousName} → ${name}`} <small>{`${engineId} · ${engineVoiceId}`}</small>
        </p>
      ))}
    </div>
  )
}
