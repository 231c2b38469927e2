import { useId } from 'react'
import type { LiveVoiceCatalog, RegisteredVoice } from '@/core/api/platform/voices'
import { overNewest } from '@/core/collections'
import { VOICE_GENDER_LABELS } from '@/core/device/voice-preview'
import { MAX_VOICE_DESCRIPTION_CHARS, MAX_VOICE_NAME_CHARS } from '@/core/rules/platform/voices'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { PlatformAdminApi } from '../api'
import { ConsoleForm } from '../shared/form'
import { useFields } from '../shared/use-fields'
import { ErrorBanner } from '../shared/widgets'
import { useVoiceAction, type VoiceDialogProps } from './voice-dialog'

type VoiceFormProps = VoiceDialogProps & { voice?: RegisteredVoice; catalog: LiveVoiceCatalog }

const termsOf = ({ name, description, engineId, engineVoiceId, gender, sortOrder }: RegisteredVoice) => ({
  name,
  description,
  engineId,
  engineVoiceId,
  gender,
  sortOrder,
})

export function VoiceForm({ voice, catalog, onDone, onClose }: VoiceFormProps) {
  const formId = useId()
  const { busy, error, run } = useVoiceAction()
  const { fields, field } = useFields(() => ({
    name: voice?.name ?? '',
    description: voice?.description ?? '',
    engineId: voice?.engineId ?? catalog.defaultEngineId,
    engineVoiceId: voice?.engineVoiceId ?? '',
    gender: voice?.gender ?? ('' as const),
    sortOrder: String(voice?.sortOrder ?? 0),
  }))
  const body = {
    name: fields.name.trim(),
    description: fields.description.trim(),
    engineId: fields.engineId,
    engineVoiceId: fields.engineVoiceId.trim(),
    gender: fields.gender || null,
    sortOrder: Number(fields.sortOrder) || 0,
  }

  async function update(opened: RegisteredVoice) {
    const { voices } = await PlatformAdminApi.liveVoices()
    const newest = voices.find(({ id }) => id === opened.id) ?? opened
    const terms = overNewest(termsOf(opened), body, termsOf(newest), ['engineId', 'engineVoiceId'])
    await PlatformAdminApi.updateLiveVoice(opened.id, terms)
  }

  async function save() {
    await (voice ? update(voice) : PlatformAdminApi.createLiveVoice(body))
    onDone(voice ? `已保存「${body.name}」。` : `已登记「${body.name}」，企业现在可以选它。`)
  }

  return (
    <ConsoleDrawer
      title={voice ? `编辑「${voice.name}」` : '登记声音'}
      sub="只登记引擎里已有的声音 id；不在这里造声音。"
      busy={busy}
      footer={
        <Button type="submit" form={formId} variant="primary" busy={busy} disabled={!body.name || !body.engineVoiceId}>
          {busy ? '保存中…' : voice ? '保存' : '登记'}
        </Button>
      }
      onClose={onClose}
    >
      <ErrorBanner error={error} />
      <ConsoleForm id={formId} busy={busy} onSubmit={() => run(save)}>
        <TextField
          label="显示名（企业看到的名字）"
          maxLength={MAX_VOICE_NAME_CHARS}
          placeholder="例如：沉稳女声"
          {...field('name')}
        />
        <TextField
          label="一句描述"
          maxLength={MAX_VOICE_DESCRIPTION_CHARS}
          placeholder="例如：30 岁上下，沉稳干练，语速适中"
          {...field('description')}
        />
        <ChoiceField label="引擎" choices={catalog.engines.map((value) => [value, value])} {...field('engineId')} />
        <TextField
          label="引擎侧的声音 id"
          spellCheck={false}
          placeholder="例如：ec19bcd0-…"
          {...field('engineVoiceId')}
        />
        <div className="kv-console-fields">
          <ChoiceField label="性别（选填）" choices={{ '': '不标', ...VOICE_GENDER_LABELS }} {...field('gender')} />
          <TextField label="排序（小的在前）" type="number" {...field('sortOrder')} />
        </div>
      </ConsoleForm>
    </ConsoleDrawer>
  )
}
