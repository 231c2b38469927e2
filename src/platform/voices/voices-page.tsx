import { useState } from 'react'
import type { RegisteredVoice } from '@/core/api/platform/voices'
import { useVoicePreview, VOICE_GENDER_LABELS } from '@/core/device/voice-preview'
import { Button } from '@/ui/button'
import { confirmDialog } from '@/ui/console/confirm'
import { MoreMenu, type MoreMenuItem } from '@/ui/console/more-menu'
import { IconPlus } from '@/ui/icons'
import { PageHead } from '@/ui/page/page-head'
import type { Column } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { describeComponentError } from '../components/errors'
import { useAction, useAnswer } from '../shared/hooks'
import { lines, muted, RecordTable, typed } from '../shared/records'
import {
  ConsoleView,
  LoadState,
  Outcome,
  RefreshButton,
  SectionCard,
  SmallButton,
  StandingPill,
} from '../shared/widgets'
import { VoiceForm } from './voice-form'
import { VoiceImportDialog } from './voice-import-dialog'
import { VoiceSampleDialog } from './voice-sample-dialog'

type Dialog =
  { kind: 'import' } | { kind: 'form'; voice?: RegisteredVoice } | { kind: 'sample'; voice: RegisteredVoice }

const shortened = (id: string) => (id.length > 14 ? `${id.slice(0, 13)}…` : id)

export function VoicesPage() {
  const list = useAnswer(PlatformAdminApi.liveVoices)
  const preview = useVoicePreview(PlatformAdminApi.liveVoiceSample)
  const [dialog, setDialog] = useState<Dialog | null>(null)
  const { error, setError, notice, setNotice, run } = useAction(describeComponentError)
  const catalog = list.data

  function onDone(text: string) {
    setDialog(null)
    setNotice(text)
    setError(null)
    list.reload()
  }
  async function change(work: () => Promise<unknown>, text: string) {
    if (await run('change', work)) onDone(text)
  }
  const setEnabled = ({ id, name }: RegisteredVoice, enabled: boolean) =>
    change(() => PlatformAdminApi.updateLiveVoice(id, { enabled }), `「${name}」已${enabled ? '启用' : '停用'}。`)

  async function disable(voice: RegisteredVoice) {
    const body = '企业不能再选它；已经选了它的员工，通话时回到引擎默认声音。之后可以重新启用。'
    if (await confirmDialog({ title: `停用「${voice.name}」？`, body, okText: '停用' })) await setEnabled(voice, false)
  }
  async function removeSample({ id, name }: RegisteredVoice) {
    const question = { title: `删除「${name}」的试听片段？`, body: '删除后需要重新上传音频才能试听。' }
    if (await confirmDialog({ ...question, okText: '删除试听片段', focusCancel: true }))
      await change(() => PlatformAdminApi.removeLiveVoiceSample(id), `已删除「${name}」的试听片段。`)
  }

  const menuOf = (voice: RegisteredVoice): MoreMenuItem[] => [
    { label: '编辑', onSelect: () => setDialog({ kind: 'form', voice }) },
    { label: voice.hasSample ? '更换试听片段' : '上传试听片段', onSelect: () => setDialog({ kind: 'sample', voice }) },
    ...(voice.hasSample ? [{ label: '删除试听片段', danger: true, onSelect: () => removeSample(voice) }] : []),
    '-',
    voice.enabled
      ? { label: '停用', danger: true, onSelect: () => disable(voice) }
      : { label: '重新启用', onSelect: () => setEnabled(voice, true) },
  ]

  function playButton({ id, name }: RegisteredVoice) {
    const [isPlaying, isLoading] = [preview.playing === id, preview.loading === id]
    return (
      <SmallButton
        aria-label={`${isPlaying ? '停止' : '试听'} ${name}`}
        busy={isLoading}
        onClick={() => (isPlaying ? preview.stop() : preview.play(id))}
      >
        {isPlaying ? '停止' : isLoading ? '加载中…' : '▶ 试听'}
      </SmallButton>
    )
  }

  const columns: Column<RegisteredVoice>[] = [
    {
      key: 'name',
      head: '声音',
      cell: ({ name, gender }) => lines(<b>{name}</b>, gender && VOICE_GENDER_LABELS[gender]),
    },
    { key: 'description', head: '描述', cell: ({ description }) => typed(description) || null },
    {
      key: 'engine',
      head: '引擎',
      cell: ({ engineId, engineVoiceId }) =>
        lines(engineId, <code title={engineVoiceId}>{shortened(engineVoiceId)}</code>),
    },
    {
      key: 'state',
      head: '状态',
      cell: ({ enabled }) => <StandingPill tone={enabled ? 'green' : 'gray'} label={enabled ? '启用' : '已停用'} />,
    },
    { key: 'sample', head: '试听', width: 130, cell: (voice) => (voice.hasSample ? playButton(voice) : muted('无')) },
    { key: 'menu', cell: (voice) => <MoreMenu label={`${voice.name} 的操作`} items={menuOf(voice)} /> },
  ]
  const ends = { onDone, onClose: () => setDialog(null) }

  return (
    <ConsoleView>
      <PageHead
        title="通话声音"
        sub="这里只登记语音引擎里已有的声音（例如用引擎的声音设计做出来的），不克隆任何人的声音。企业只能在启用的声音里给自己的员工挑选；没选的员工用引擎默认声音。"
      >
        <RefreshButton {...list} />
        <Button variant="ghost" disabled={!catalog} onClick={() => setDialog({ kind: 'import' })}>
          批量导入
        </Button>
        <Button variant="primary" icon={<IconPlus />} disabled={!catalog} onClick={() => setDialog({ kind: 'form' })}>
          登记声音
        </Button>
      </PageHead>
      <LoadState of={list} loading="正在加载声音…" />
      <Outcome of={{ error: error ?? preview.error, notice }} />
      {catalog && (
        <SectionCard>
          <RecordTable
            label="通话声音"
            columns={columns}
            rows={catalog.voices}
            rowKey={({ id }) => id}
            empty="还没有登记声音。用「批量导入」粘贴候选清单，或「登记声音」一条条加。"
          />
        </SectionCard>
      )}
      {catalog && dialog?.kind === 'form' && <VoiceForm voice={dialog.voice} catalog={catalog} {...ends} />}
      {catalog && dialog?.kind === 'import' && <VoiceImportDialog catalog={catalog} {...ends} />}
      {dialog?.kind === 'sample' && <VoiceSampleDialog voice={dialog.voice} {...ends} />}
    </ConsoleView>
  )
}
