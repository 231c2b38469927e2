import { useState } from 'react'
import type { RegisteredVoice } from '@/core/api/platform/voices'
import { MAX_VOICE_SAMPLE_BYTES } from '@/core/rules/platform/voices'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { FormField } from '@/ui/forms/form-field'
import { PlatformAdminApi } from '../api'
import { FileInput } from '../shared/files'
import { ErrorBanner } from '../shared/widgets'
import { useVoiceAction, type VoiceDialogProps } from './voice-dialog'

export function VoiceSampleDialog({ voice, onDone, onClose }: VoiceDialogProps & { voice: RegisteredVoice }) {
  const [file, setFile] = useState<File | null>(null)
  const { busy, error, run } = useVoiceAction()
  const isTooLarge = (file?.size ?? 0) > MAX_VOICE_SAMPLE_BYTES

  async function upload() {
    if (file && (await run(() => PlatformAdminApi.uploadLiveVoiceSample(voice.id, file))))
      onDone(`已更新「${voice.name}」的试听片段。`)
  }

  return (
    <ConsoleDrawer
      title={`「${voice.name}」的试听片段`}
      sub="一段这个声音说话的录音（mp3、wav 等，1 MB 以内），企业选声音时可以先听。"
      busy={busy}
      footer={
        <Button variant="primary" busy={busy} disabled={!file || isTooLarge} onClick={upload}>
          {busy ? '上传中…' : '上传'}
        </Button>
      }
      onClose={onClose}
    >
      <ErrorBanner error={error} />
      <fieldset disabled={busy} className="kv-console-form">
        <FormField label="音频文件" error={isTooLarge && '文件超过 1 MB。'}>
          <FileInput accept="audio/*" onPick={setFile} />
        </FormField>
      </fieldset>
    </ConsoleDrawer>
  )
}
