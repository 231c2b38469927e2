import { formatBeijingDateTime } from '@/core/rules/billing/beijing-days'
import { MAX_DECOMPOSITION_TITLE_CHARS, requirementItemKey } from '@/core/rules/platform/decompositions'
import { Button } from '@/ui/button'
import { confirmDialog } from '@/ui/console/confirm'
import { TitleInput } from '@/ui/forms/title-input'
import { IconSparkles } from '@/ui/icons'
import { Fold } from '@/ui/page/fold'
import { PageHead } from '@/ui/page/page-head'
import { platformRequirementsApi } from '../../api/requirements'
import { linkTo } from '../../routing/navigation'
import { DecompositionPill, ItemRow } from '../requirement-parts'
import type { BasisItem, Editor } from './use-decomposition'

function confirmFinalizing(version: number, unassigned: BasisItem[]) {
  const question = { title: `定稿为第 ${version} 版？`, danger: false }
  if (unassigned.length === 0)
    return confirmDialog({
      ...question,
      body: '所有已确认条目均有岗位承接。定稿会保存本版分工和对应的需求版本。',
      okText: '定稿',
    })
  const body = (
    <>
      <Fold open summary={`还有 ${unassigned.length} 条已确认需求没有岗位承接。`}>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls */}
        <ul tabIndex={0} className="max-h-[35vh] overflow-y-auto">
          {unassigned.map((item) => (
            <ItemRow key={requirementItemKey(item)} line={`${item.line}（${item.requirement}）`} />
          ))}
        </ul>
      </Fold>
      <p>可以取消并分配条目，或按目前的分工定稿。</p>
    </>
  )
  return confirmDialog({ ...question, body, okText: '按当前分工定稿', focusCancel: true })
}

export function EditorHead({ editor }: { editor: Editor }) {
  const { id, busy, dirty, locked, run } = editor
  const header = editor.stored.decomposition
  const hasRoles = editor.stored.roles.length > 0

  async function draft() {
    const body = '现有的岗位、条目归属会被模型的草稿替换（模板关联与覆盖标记跟着岗位一起去掉）。'
    if (!hasRoles || (await confirmDialog({ title: '让模型重新起草？', body, okText: '重新起草' })))
      await run('draft', () => platformRequirementsApi.draft(id, hasRoles))
  }
  async function finalize() {
    if (await confirmFinalizing((header.finalVersion ?? 0) + 1, editor.unassigned))
      await run('finalize', () => platformRequirementsApi.finalize(id, { revision: header.revision }))
  }

  const title = (
    <>
      <TitleInput
        data-kept
        label="拆解名称"
        placeholder="未命名拆解"
        maxLength={MAX_DECOMPOSITION_TITLE_CHARS}
        disabled={!!busy}
        value={editor.title}
        onChange={({ target }) => editor.edit({ title: target.value })}
      />
      <DecompositionPill {...header} />
    </>
  )
  return (
    <>
      <p className="kv-console-crumb">
        <a {...linkTo({ page: 'requirements' })}>‹ 需求与拆解</a>
      </p>
      <div className="kv-decomposition-head">
        <PageHead
          title={title}
          sub={`平台这边的拆解草稿与定稿，客户看不到。更新于 ${formatBeijingDateTime(header.updatedAt)}。`}
        >
          <Button
            icon={<IconSparkles />}
            disabled={locked}
            title={dirty ? '先保存或放弃改动' : undefined}
            onClick={draft}
          >
            {busy === 'draft' ? '模型起草中…（约一两分钟）' : hasRoles ? '让模型重新起草' : '让模型起草'}
          </Button>
          <Button variant="primary" disabled={locked || header.status === 'final' || !hasRoles} onClick={finalize}>
            {busy === 'finalize' ? '定稿中…' : '定稿'}
          </Button>
        </PageHead>
      </div>
    </>
  )
}
