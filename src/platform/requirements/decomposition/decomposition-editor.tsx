import { useState } from 'react'
import type { Decomposition, DecompositionHeader } from '@/core/api/platform/requirements'
import { useResource } from '@/core/resource'
import { formatBeijingDateTime } from '@/core/rules/billing/beijing-days'
import { dotted } from '@/core/rules/lists'
import { Button } from '@/ui/button'
import { confirmDialog } from '@/ui/console/confirm'
import { InfoNote } from '@/ui/info-note'
import { platformRequirementsApi } from '../../api/requirements'
import type { ConsoleRoute } from '../../routing/route'
import { ConsoleView, LoadState, Outcome, SectionCard, SmallButton } from '../../shared/widgets'
import { ItemRow } from '../requirement-parts'
import { requirementErrorText } from '../requirement-texts'
import { Basis } from './basis'
import { DecompositionVersionView } from './decomposition-version-view'
import { EditorHead } from './editor-head'
import { LeaveGuard } from './leave-guard'
import { Roles } from './roles'
import { type Editor, useDecomposition } from './use-decomposition'

export function DecompositionEditor({ route: { id = '' } }: { route: ConsoleRoute }) {
  const first = useResource(`platform-decomposition:${id}`, () => platformRequirementsApi.decomposition(id), {
    refreshOnHello: false,
  })
  const error = first.error && requirementErrorText(new Error(first.error))
  return (
    <ConsoleView>
      {first.data ? (
        <LoadedEditor first={first.data} />
      ) : (
        <LoadState of={{ ...first, error }} loading="正在加载拆解…" />
      )}
    </ConsoleView>
  )
}

function LoadedEditor({ first }: { first: Decomposition }) {
  const editor = useDecomposition(first)
  const { decomposition, versions } = editor.stored
  const [viewed, setViewed] = useState<number | null>(null)

  return (
    <>
      <EditorHead editor={editor} />
      <Basis editor={editor} />
      {decomposition.drafted?.at && <DraftReport {...decomposition.drafted} />}
      <Roles editor={editor} />
      {versions.length > 0 && (
        <SectionCard title="定稿版本">
          <ul>
            {versions.map(({ version, createdAt, note }) => (
              <ItemRow key={version} line={`第 ${version} 版`} origin={dotted(formatBeijingDateTime(createdAt), note)}>
                <SmallButton variant="ghost" onClick={() => setViewed(version)}>
                  查看
                </SmallButton>
              </ItemRow>
            ))}
          </ul>
        </SectionCard>
      )}
      <SaveBar editor={editor} />
      <LeaveGuard editor={editor} />
      {viewed && <DecompositionVersionView id={editor.id} version={viewed} onClose={() => setViewed(null)} />}
    </>
  )
}

function DraftReport({ at, model, ms = 0, note, droppedRefs }: NonNullable<DecompositionHeader['drafted']>) {
  return (
    <InfoNote className="kv-tone-blue">
      {`模型起草于 ${formatBeijingDateTime(at)}（${model}，用时 ${Math.round(ms / 1000)} 秒）：${note || '没有整体说明'}`}
      {droppedRefs > 0 && `\u3000有 ${droppedRefs} 处条目编号对不上，已经去掉。`}
      这是草稿，请逐个岗位核对后再定稿。
    </InfoNote>
  )
}

/** Outcomes stand here too: the page is long, and at its head they would be out of sight. */
function SaveBar({ editor }: { editor: Editor }) {
  const { dirty, busy, conflict, error, notice } = editor
  if (!dirty && !conflict && !error && !notice) return null

  async function loadNewest() {
    const question = { title: '载入最新草稿？', body: '这会替换本页还没保存的输入。', okText: '放弃本页输入并载入' }
    if (await confirmDialog(question)) await editor.loadStored()
  }

  return (
    <div className="kv-card kv-card-pad kv-section kv-save-bar">
      <Outcome of={{ error, notice }} />
      {conflict && (
        <div role="alert" className="kv-note kv-note-warn kv-error-banner">
          <span>服务器上的草稿已更新，本页输入已保留。可以复制要保留的改动，再载入最新草稿。</span>
          <SmallButton disabled={!!busy} onClick={loadNewest}>
            载入最新草稿
          </SmallButton>
        </div>
      )}
      {dirty && (
        <section aria-label="未保存的改动" className="kv-actions">
          <span className="kv-label mr-auto">有还没保存的改动</span>
          <Button disabled={!!busy} onClick={editor.discard}>
            放弃
          </Button>
          <Button variant="primary" disabled={!!busy || conflict} onClick={editor.save}>
            {busy === 'save' ? '保存中…' : '保存'}
          </Button>
        </section>
      )}
    </div>
  )
}
