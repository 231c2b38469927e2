import { useRef, useState } from 'react'
import type {
  RequirementContent,
  RequirementFields,
  RequirementItem,
  RequirementPatch,
  Resolution,
} from '@/core/api/live/requirements'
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
import { requirementBlockLabel } from '@/ui/requirement-kit'
import { EmptyState } from '@/ui/states'
import { refocusLater } from '../editor-keys'
import { requirementsApi } from './api'
import { RequirementItemEditor } from './item-editor'
import { type PanelMode, RequirementItemRow } from './item-row'
import { type RequirementPanel, requirementSaveNotice } from './use-requirement'

interface ItemEditTarget {
  block: string
  /** As it was when the editor opened; none for a new one. */
  item?: RequirementItem
  /** The new text settles the item's dispute. */
  resolves?: boolean
  /** The version that the editor opened on, until a save has been tried. */
  openedOn?: number
}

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
  const [editing, setEditing] = useState<ItemEditTarget | null>(null)
  const view = useRef<HTMLDivElement>(null)

  const patch = (patch: RequirementPatch, baseVersion = currentVersion) =>
    panel.run(requirementsApi.edit(id, baseVersion, patch), requirementSaveNotice)
  const resolve = (itemId: string, resolution: Resolution, baseVersion = currentVersion) =>
    panel.run(requirementsApi.resolve(id, { baseVersion, itemId, ...resolution }), requirementSaveNotice)

  function editorOf(target: ItemEditTarget, item: RequirementItem | undefined) {
    const { block, resolves } = target
    const isOvertaken = JSON.stringify(item) !== JSON.stringify(target.item)

    function close() {
      setEditing((held) => (held?.block === block && held.item === target.item ? null : held))
      refocusLater(() => view.current?.querySelector<HTMLElement>(`[data-block="${block}"]`))
    }

    async function save(fields: RequirementFields) {
      // A reload may have brought a colleague's change to this very item. Saving must not pass over it unasked.
      const base = isOvertaken ? target.openedOn : undefined
      setEditing({ ...target, openedOn: undefined })
      const saving =
        resolves && item?.alternatives
          ? resolve(item.id, { how: 'new', item: fields }, base)
          : patch({ upsert: [{ block, id: item?.id, ...fields }] }, base)
      if (await saving) close()
    }

    return (
      <li key={`editor:${target.item?.id}`}>
        <RequirementItemEditor
          block={block}
          initial={target.item ?? {}}
          busy={panel.busy}
          hint={
            <>
              {resolves && <p className="kv-hint">{t('live.req.p.resolveNewHint')}</p>}
              {item && isOvertaken && (
                <InfoNote tone="warn">{`${t('live.req.version', { v: currentVersion })}：${requirementItemText(block, item)}`}</InfoNote>
              )}
            </>
          }
          onSave={save}
          onCancel={close}
        />
      </li>
    )
  }

  function blockOf(block: string) {
    const [label, items = []] = [requirementBlockLabel(t, block), content[block]]
    const target = editing?.block === block ? editing : null
    // The text for an item that a colleague has deleted meanwhile stays, as a new item.
    const edited = items.find((item) => item.id === target?.item?.id)
    const editor = target && editorOf(target, edited)
    const rows = items.map((item, index) =>
      item === edited ? (
        editor
      ) : (
        <RequirementItemRow
          key={item.id}
          {...{ panel, block, item, mode, canResolve }}
          number={block === 'flow' ? index + 1 : undefined}
          changedHere={highlighted?.has(item.id) ?? false}
          picked={picked?.includes(item.id) ?? false}
          onPick={() => onPick?.(item.id)}
          onEdit={(purpose) => setEditing({ block, item, resolves: purpose === 'resolve', openedOn: currentVersion })}
          onPatch={patch}
          onResolve={(resolution) => resolve(item.id, resolution)}
        />
      ),
    )
    return (
      <section key={block} tabIndex={-1} data-block={block} aria-label={label}>
        <header className="kv-label-small">
          <h3>
            {label} <small>{items.length}</small>
          </h3>
          {mode === 'edit' && isOneOf(REQUIREMENT_BLOCKS, block) && (!target || edited) && (
            <Button
              size="small"
              variant="ghost"
              icon={<IconPlus />}
              disabled={panel.busy}
              onClick={() => setEditing({ block })}
            >
              {t('live.req.p.add')}
            </Button>
          )}
        </header>
        <ol>{edited ? rows : [editor, ...rows]}</ol>
        {items.length === 0 && !target && <p className="kv-hint">{t('live.req.emptyBlock')}</p>}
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
