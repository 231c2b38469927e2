import { useEffect, useRef } from 'react'
import type { RequirementContent, RequirementItem, RequirementPatch, Resolution } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import {
  placedItems,
  REQUIREMENT_BLOCKS,
  requirementBlockOrder,
  requirementItemText,
} from '@/core/rules/live/requirements'
import { isOneOf } from '@/core/rules/values'
import { Button } from '@/ui/button'
import { IconList, IconPlus } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { takeLostFocusLater } from '@/ui/layers/focus'
import { requirementBlockLabel } from '@/ui/requirement-kit'
import { EmptyState } from '@/ui/states'
import { useLatest } from '@/ui/use-latest'
import { requirementsApi } from './api'
import { RequirementItemEditor } from './item-editor'
import { arrivedItem, type ItemEdit, isOvertaken, useItemEdits } from './item-edits'
import { type PanelMode, RequirementItemRow } from './item-row'
import { type RequirementPanel, requirementSaveNotice } from './use-requirement'

interface ContentProps {
  panel: RequirementPanel
  content: RequirementContent
  mode: PanelMode
  canResolve?: boolean
  highlighted?: ReadonlySet<string>
  picked?: readonly string[]
  onPick?(itemId: string): void
}

export function RequirementContentView(props: ContentProps) {
  const t = useTranslate()
  const { panel, content, mode, canResolve = false, highlighted, picked, onPick } = props
  const { id, currentVersion } = panel.document.requirement
  const { edits, open, update, close, closeUnchanged, save } = useItemEdits(panel)
  const view = useRef<HTMLDivElement>(null)
  const leave = useLatest(closeUnchanged)
  useEffect(() => () => leave.current(), [leave])

  const patch = (patch: RequirementPatch) =>
    panel.run(requirementsApi.edit(id, currentVersion, patch), requirementSaveNotice)
  const resolve = (itemId: string, resolution: Resolution) =>
    panel.run(
      requirementsApi.resolve(id, { baseVersion: currentVersion, itemId, ...resolution }),
      requirementSaveNotice,
    )

  function editorOf(edit: ItemEdit, item: RequirementItem | undefined) {
    const { block, resolves, fields } = edit
    const toBlock = () => takeLostFocusLater(() => view.current?.querySelector<HTMLElement>(`[data-block="${block}"]`))

    return (
      <li key={`editor:${edit.item?.id}`}>
        <RequirementItemEditor
          block={block}
          fields={fields}
          busy={panel.busy}
          hint={
            <>
              {resolves && <p className="kv-hint">{t('live.req.p.resolveNewHint')}</p>}
              {item && isOvertaken(edit, item) && (
                <InfoNote tone="warn">{`${t('live.req.version', { v: currentVersion })}：${requirementItemText(block, item)}`}</InfoNote>
              )}
            </>
          }
          onChange={(fields) => update({ ...edit, fields })}
          onSave={async () => (await save([edit])) && toBlock()}
          onCancel={() => {
            close(edit)
            toBlock()
          }}
        />
      </li>
    )
  }

  function blockOf(block: string) {
    const [label, items = []] = [requirementBlockLabel(t, block), content[block]]
    const isShown = ({ resolves }: ItemEdit) => (resolves ? canResolve : mode === 'edit')
    const own = edits.filter((edit) => edit.block === block && isShown(edit))
    // The text for an item that a colleague has deleted meanwhile stays, as a new item.
    const unlisted = own.filter(({ item }) => !items.some(({ id }) => id === item?.id))
    const added = unlisted.filter((edit) => !arrivedItem(edit, content))
    const rows = items.map((item, index) => {
      const edit = own.find((each) => each.item?.id === item.id || arrivedItem(each, content) === item)
      if (edit) return editorOf(edit, item)
      return (
        <RequirementItemRow
          key={item.id}
          panel={panel}
          block={block}
          item={item}
          mode={mode}
          canResolve={canResolve}
          number={block === 'flow' ? index + 1 : undefined}
          changedHere={highlighted?.has(item.id) ?? false}
          picked={picked?.includes(item.id) ?? false}
          onPick={() => onPick?.(item.id)}
          onEdit={(purpose) =>
            open({ block, item, resolves: purpose === 'resolve', openedOn: currentVersion, fields: item })
          }
          onPatch={patch}
          onResolve={(resolution) => resolve(item.id, resolution)}
        />
      )
    })
    return (
      <section key={block} tabIndex={-1} data-block={block} aria-label={label}>
        <header className="kv-label-small">
          <h3>
            {label} <small>{items.length}</small>
          </h3>
          {items.length === 0 && own.length === 0 && <p className="kv-hint">{t('live.req.emptyBlock')}</p>}
          {mode === 'edit' && isOneOf(REQUIREMENT_BLOCKS, block) && unlisted.length === 0 && (
            <Button
              size="small"
              variant="ghost"
              icon={<IconPlus />}
              disabled={panel.busy}
              onClick={() => open({ block, resolves: false, fields: {} })}
            >
              {t('live.req.p.add')}
            </Button>
          )}
        </header>
        <ol>{[...added.map((edit) => editorOf(edit, undefined)), ...rows]}</ol>
      </section>
    )
  }

  if (mode !== 'edit' && placedItems(content).size === 0)
    return <EmptyState icon={<IconList />}>{t('live.req.emptyContent')}</EmptyState>
  return (
    <div ref={view} className="kv-req-content">
      {requirementBlockOrder(content).map(blockOf)}
    </div>
  )
}
