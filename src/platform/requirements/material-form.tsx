import { useState } from 'react'
import { toBase64 } from '@/core/rules/bytes'
import { MAX_MATERIAL_NAME_CHARS } from '@/core/rules/platform/decompositions'
import { AreaField, TextField } from '@/ui/console/fields'
import { FormField } from '@/ui/forms/form-field'
import { InfoNote } from '@/ui/info-note'
import { platformRequirementsApi } from '../api/requirements'
import { FileInput } from '../shared/files'
import { ConsoleForm, SubmitRow } from '../shared/form'
import type { ConsoleAction } from '../shared/hooks'
import { useFields } from '../shared/use-fields'
import { Outcome } from '../shared/widgets'
import { isRecordingFile, recordingName } from './requirement-texts'

interface MaterialFormProps {
  companyId: string
  id: string
  /** The drawer's, which must not close while it runs. */
  action: ConsoleAction
  onSent(): void
}

const EMPTY = { name: '', text: '' }

export function MaterialForm({ companyId, id, action, onSent }: MaterialFormProps) {
  const { fields, field, edit } = useFields(() => EMPTY)
  const [file, setFile] = useState<File | null>(null)
  // A file input is emptied by drawing it anew.
  const [sentCount, setSentCount] = useState(0)
  const name = fields.name.trim()
  const recording = file && isRecordingFile(file) ? file : null

  async function sendRecording(audio: File): Promise<string> {
    const { material } = await platformRequirementsApi.sendAudio(companyId, id, recordingName(name, audio.name), audio)
    return material.status === 'transcribing'
      ? `已投递录音「${material.title}」，正在转写。转写好后由客户那边对说话人（只有客户方说的话会提炼成条目），再提炼成「来自资料，未确认」的内容。`
      : `「${material.title}」${material.error ?? ''}`
  }

  async function sendDocument(): Promise<string> {
    const body = file
      ? { name: name || file.name, base64: toBase64(new Uint8Array(await file.arrayBuffer())), mime: file.type }
      : { name, text: fields.text }
    const { material } = await platformRequirementsApi.sendMaterial(companyId, id, body)
    return material.status === 'unsupported'
      ? `「${material.title}」读不了：${material.error ?? ''}`
      : `已投递「${material.title}」，正在提炼。提炼出的内容会标「来自资料，未确认」，等客户确认。`
  }

  async function send() {
    action.setNotice(await (recording ? sendRecording(recording) : sendDocument()))
    edit(EMPTY)
    setFile(null)
    setSentCount(sentCount + 1)
    onSent()
  }

  return (
    <ConsoleForm label="投递资料" busy={!!action.busy} onSubmit={() => action.run('send', send)}>
      <TextField
        label="资料名称"
        maxLength={MAX_MATERIAL_NAME_CHARS}
        placeholder="如：11 月 12 日启动会纪要"
        {...field('name')}
      />
      <AreaField
        label="粘贴文字"
        rows={6}
        placeholder="会议纪要、方案里与这项业务有关的段落"
        disabled={!!file}
        {...field('text')}
      />
      <FormField label="或者选一个小文件（txt、md、docx、xlsx，180 KB 以内），或一段录音（mp3、m4a、wav，服务端开了录音资料时）">
        <FileInput key={sentCount} accept=".txt,.md,.csv,.docx,.xlsx,.mp3,.m4a,.wav,audio/*" onPick={setFile} />
      </FormField>
      {recording && (
        <InfoNote tone="warn">
          录音会交给珂沃使用的外部语音转写服务，转成文字并区分说话人。转写全文留在客户的企业里，平台看不到；客户的需求负责人或管理员对好说话人之后，只有客户方说的话会提炼成条目。
        </InfoNote>
      )}
      <Outcome of={action} />
      <SubmitRow disabled={!file && !(name && fields.text.trim())}>
        {action.busy ? '投递中…' : '投递给客户的这份需求'}
      </SubmitRow>
    </ConsoleForm>
  )
}
