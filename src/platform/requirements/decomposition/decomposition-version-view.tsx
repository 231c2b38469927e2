import type { DecompositionVersion, ItemRef } from '@/core/api/platform/requirements'
import { formatBeijingDateTime } from '@/core/rules/billing/beijing-days'
import { dotted } from '@/core/rules/lists'
import { requirementItemKey, sameItem, untakenItems } from '@/core/rules/platform/decompositions'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { platformRequirementsApi } from '../../api/requirements'
import { useAnswer } from '../../shared/hooks'
import { LoadState, Subsection } from '../../shared/widgets'
import { ItemRow } from '../requirement-parts'
import { requirementTitle } from '../requirement-texts'

export function DecompositionVersionView({ id, version, onClose }: { id: string; version: number; onClose(): void }) {
  const loaded = useAnswer(platformRequirementsApi.version, id, version)
  const final = loaded.data?.version
  return (
    <ConsoleDrawer
      wide
      title={`定稿第 ${version} 版`}
      sub={final && formatBeijingDateTime(final.createdAt)}
      onClose={onClose}
    >
      <LoadState of={loaded} loading="正在加载定稿…" />
      {final && <Snapshot {...final} />}
    </ConsoleDrawer>
  )
}

function Snapshot({ note, snapshot: { basis, roles } }: DecompositionVersion) {
  const known = basis.flatMap(({ requirementId, title, items }) =>
    (items ?? []).map(({ id, line }) => ({ requirementId, itemId: id, line, title })),
  )
  const untaken = untakenItems(known, roles)

  function itemRow(item: ItemRef) {
    const { line = '该交付版本的原文暂不可用', title } = known.find(sameItem(item)) ?? {}
    return <ItemRow key={requirementItemKey(item)} line={line} origin={dotted(title, item.itemId)} />
  }

  return (
    <>
      <p>依据：{basis.map((each) => `「${requirementTitle(each)}」第 ${each.version} 版`).join('、')}</p>
      {note && <p className="kv-hint">{note}</p>}
      {roles.map(({ id, name, duties, blueprintId, blueprintVersion, items }) => (
        <section key={id} aria-label={name}>
          <h3 className="kv-card-title flex-wrap">
            {name}
            {blueprintId && <small>{` · 模板 ${blueprintId} 第 ${blueprintVersion} 版`}</small>}
          </h3>
          <p className="kv-secondary">{duties}</p>
          <p className="kv-label-small">承接 {items.length} 条</p>
          {items.length > 0 && <ul>{items.map(itemRow)}</ul>}
        </section>
      ))}
      {untaken.length > 0 && (
        <Subsection title={`本版未承接的条目（${untaken.length}）`}>
          <ul>{untaken.map(itemRow)}</ul>
        </Subsection>
      )}
      {basis.some(({ items }) => !items) && (
        <p className="kv-hint">部分依据版本的原文暂不可用，无法完整核对本版分工。</p>
      )}
    </>
  )
}
