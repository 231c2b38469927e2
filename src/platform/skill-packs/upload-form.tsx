import { useId, useRef, useState } from 'react'
import type { SkillPack } from '@/core/api/platform/templates'
import { errorMessage } from '@/core/errors'
import { SKILL_MD_TEMPLATE } from '@/core/rules/platform/skill-files'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ChoiceField, TextField } from '@/ui/console/fields'
import { Pill } from '@/ui/console/pill'
import { PlatformAdminApi } from '../api'
import { SourceInput } from '../shared/files'
import { ConsoleForm } from '../shared/form'
import { useAction } from '../shared/hooks'
import { ErrorBanner, SectionCard, SmallButton, StatusLine } from '../shared/widgets'
import { DropZone } from './drop-zone'
import {
  EMPTY_DRAFT,
  entriesOf,
  identified,
  newEntry,
  type PackDraft,
  packOf,
  type SkillFileEntry,
  withRead,
} from './pack-draft'
import { readSkillUpload } from './read-upload'

interface SkillPackUploadFormProps {
  packs: SkillPack[]
  onDone(pack: SkillPack): void
  onClose(): void
}

export function SkillPackUploadForm({ packs, onDone, onClose }: SkillPackUploadFormProps) {
  const formId = useId()
  const [draft, setDraft] = useState(EMPTY_DRAFT)
  const [advanced, setAdvanced] = useState(false)
  const [readError, setReadError] = useState<string | null>(null)
  const latestRead = useRef(0)
  const { busy, error, setError, run } = useAction()
  const { entries } = draft
  const edit = (changes: Partial<PackDraft>) => setDraft((held) => ({ ...held, ...changes }))

  async function read(files: File[]) {
    if (files.length === 0) return
    const number = ++latestRead.current
    setError(null)
    setReadError(null)
    edit({ skipped: 0 })
    try {
      const result = await readSkillUpload(files)
      const found = entriesOf(result)
      if (number === latestRead.current) setDraft((held) => withRead(held, result, found, packs))
    } catch (failure) {
      if (number === latestRead.current) setReadError(errorMessage(failure))
    }
  }

  function writeByHand() {
    latestRead.current++
    setReadError(null)
    edit({ entries: [newEntry('custom-skill/SKILL.md', SKILL_MD_TEMPLATE)] })
    setAdvanced(true)
  }

  const publish = () =>
    run('publish', async () => {
      const pack = packOf(draft)
      // The answer may be lost, and the pack be sent again.
      edit({ id: pack.id })
      onDone((await PlatformAdminApi.publishSkillPack(pack)).pack)
    })
  const failure = error ?? readError

  return (
    <ConsoleDrawer
      wide
      title="上传能力包"
      sub="拖入 .skill 或 .zip 压缩包即可上架，高级参数自动生成"
      busy={!!busy}
      bar={failure && <ErrorBanner error={failure} />}
      footer={
        <Button type="submit" form={formId} variant="primary" busy={!!busy} disabled={!draft.name.trim()}>
          {busy ? '上架中…' : '立即上架能力包'}
        </Button>
      }
      onClose={onClose}
    >
      <ConsoleForm id={formId} data-unsaved={entries.length > 0 || undefined} busy={!!busy} onSubmit={publish}>
        <DropZone fileCount={entries.length} disabled={!!busy} onFiles={read} onWriteByHand={writeByHand} />
        {entries.length > 0 && (
          <SectionCard title="能力包信息" extra={<Pill tone="green">已识别 {entries.length} 个文件</Pill>}>
            <StatusLine>{draft.skipped > 0 && `已自动跳过 ${draft.skipped} 个非文本/系统文件`}</StatusLine>
            <TextField
              required
              label="名称"
              placeholder="例如：研发交付能力包"
              value={draft.name}
              onChange={(name) => edit({ name })}
            />
            <TextField
              label="一句话说明"
              placeholder="告诉运营这个能力包适合哪类员工"
              value={draft.description}
              onChange={(description) => edit({ description })}
            />
            <div className="kv-badges kv-pack-paths">
              {entries.map(({ key, path }) => (
                <Badge key={key} tone="gray">
                  {path || '—'}
                </Badge>
              ))}
            </div>
            <SmallButton
              variant="ghost"
              className="justify-self-start"
              aria-expanded={advanced}
              onClick={() => setAdvanced(!advanced)}
            >
              {advanced ? '▾ 收起高级设置与文件编辑' : '▸ 高级设置与文件编辑（ID、版本、微调源码）'}
            </SmallButton>
            {advanced && <Advanced draft={draft} packs={packs} edit={edit} />}
          </SectionCard>
        )}
      </ConsoleForm>
    </ConsoleDrawer>
  )
}

function Advanced({
  draft,
  packs,
  edit,
}: {
  draft: PackDraft
  packs: SkillPack[]
  edit(changes: Partial<PackDraft>): void
}) {
  const { entries } = draft
  const editEntry = (entry: SkillFileEntry, changes: Partial<SkillFileEntry>) =>
    edit({ entries: entries.map((each) => (each === entry ? { ...entry, ...changes } : each)) })

  return (
    <>
      <div className="kv-console-fields">
        <TextField required label="能力包 ID" value={draft.id} onChange={(id) => edit(identified(id, packs, true))} />
        <TextField
          required
          type="number"
          min={1}
          label="版本号"
          value={draft.version}
          onChange={(version) => edit({ version })}
        />
        <ChoiceField
          label="状态"
          value={draft.status}
          choices={{ active: '立即生效', draft: '草稿' }}
          onChange={(status) => edit({ status })}
        />
      </div>
      {entries.map((entry, index) => (
        <div key={entry.key} className="kv-field">
          <div className="flex items-end gap-2">
            <TextField
              className="flex-1"
              label={`文件路径 #${index + 1}`}
              value={entry.path}
              onChange={(path) => editEntry(entry, { path })}
            />
            {entries.length > 1 && (
              <Button variant="ghost-danger" onClick={() => edit({ entries: entries.toSpliced(index, 1) })}>
                移除
              </Button>
            )}
          </div>
          <SourceInput
            aria-label={`文件内容 #${index + 1}`}
            rows={8}
            value={entry.content}
            onChange={({ target }) => editEntry(entry, { content: target.value })}
          />
        </div>
      ))}
      <SmallButton
        className="justify-self-start"
        onClick={() => edit({ entries: [...entries, newEntry('', SKILL_MD_TEMPLATE)] })}
      >
        + 添加文件
      </SmallButton>
    </>
  )
}
