// The items of requirements that are being edited. A text that was neither saved nor cancelled outlives its editor: one
// press closes the dialog, or opens another item.
import type { RequirementContent, RequirementFields, RequirementItem } from '@/core/api/live/requirements'
import { holdPage } from '@/core/device/unsaved'
import { blockFields } from '@/core/rules/live/requirements'
import { onContextChange } from '@/core/session/session'
import { createStore } from '@/core/store'
import { tolerate } from '../failures'
import { requirementsApi } from './api'
import { type RequirementPanel, requirementSaveNotice } from './use-requirement'

export interface ItemEdit {
  block: string
  /** As it was when the editor opened; none for a new one. */
  item?: RequirementItem
  /** The new text settles the item's dispute. */
  resolves: boolean
  /** The version that the editor opened on, until a save has been tried. */
  openedOn?: number
  fields: RequirementFields
  /** The texts that were sent, for a new item or before the newest words, and the items that the block held before. */
  sent?: { texts: string[]; beside: string[] }
}

const NONE: ItemEdit[] = []

const useEdits = createStore<{ byRequirement: Record<string, ItemEdit[]> }>(() => ({ byRequirement: {} }))
onContextChange(() => useEdits.setState({ byRequirement: {} }))

const isSame = (one: ItemEdit, other: ItemEdit) =>
  one.block === other.block && one.item?.id === other.item?.id && one.resolves === other.resolves

const textOf = (block: string, fields: RequirementFields) => JSON.stringify(blockFields(block, fields))

const saidIn = ({ block, fields }: ItemEdit) => textOf(block, fields)

const isChanged = (edit: ItemEdit) => saidIn(edit) !== textOf(edit.block, edit.item ?? {})

holdPage(() => Object.values(useEdits.getState().byRequirement).flat().some(isChanged))

/** The new item that was added though its answer was lost. Sent again as new, it would stand there twice. */
export const arrivedItem = ({ block, sent }: ItemEdit, { [block]: items = [] }: RequirementContent) =>
  sent && items.find((item) => !sent.beside.includes(item.id) && sent.texts.includes(textOf(block, item)))

const itemOf = (edit: ItemEdit, content: RequirementContent) =>
  content[edit.block]?.find(({ id }) => id === edit.item?.id) ?? arrivedItem(edit, content)

/** A reload has brought a colleague's change to this very item. */
export const isOvertaken = (edit: ItemEdit, item: RequirementItem | undefined) =>
  JSON.stringify(item) !== JSON.stringify(edit.item) && !edit.sent?.texts.includes(textOf(edit.block, item ?? {}))

function markSent(edit: ItemEdit, { [edit.block]: items = [] }: RequirementContent): ItemEdit {
  const { texts, beside } = edit.sent ?? { texts: [], beside: items.map(({ id }) => id) }
  return { ...edit, sent: { texts: [...texts, saidIn(edit)], beside } }
}

/** Without an answer, the newest list tells whether new items were added. */
async function putItems(requirementId: string, baseVersion: number, edits: ItemEdit[], content: RequirementContent) {
  const said = ({ block, fields }: ItemEdit) => blockFields(block, fields)
  const upsert = edits.map((edit) => ({ block: edit.block, id: itemOf(edit, content)?.id, ...said(edit) }))
  try {
    return await requirementsApi.edit(requirementId, baseVersion, { upsert })
  } catch (failure) {
    const newest = edits.some(({ sent }) => sent) && (await tolerate(() => requirementsApi.detail(requirementId)))
    const isTaken = (edit: ItemEdit) => {
      const item = newest && itemOf(edit, newest.content)
      return item && textOf(edit.block, item) === saidIn(edit)
    }
    if (!newest || !edits.every(isTaken)) throw failure
    return { requirement: newest.requirement, version: 0, written: true, summary: null }
  }
}

export function useItemEdits({ document, run }: RequirementPanel) {
  const { requirement, content } = document
  const { id, currentVersion } = requirement
  const edits = useEdits(({ byRequirement }) => byRequirement[id]) ?? NONE
  const change = (next: (held: ItemEdit[]) => ItemEdit[]) =>
    useEdits.setState(({ byRequirement }) => ({
      byRequirement: { ...byRequirement, [id]: next(byRequirement[id] ?? NONE) },
    }))
  const update = (edit: ItemEdit) => change((held) => held.map((each) => (isSame(each, edit) ? edit : each)))
  const close = (edit: ItemEdit) => change((held) => held.filter((each) => !isSame(each, edit)))

  function request(tried: ItemEdit[], baseVersion: number) {
    const [edit] = tried
    const item = edit?.resolves ? itemOf(edit, content) : undefined
    if (!edit || !item?.alternatives) return putItems(id, baseVersion, tried, content)
    const said = blockFields(edit.block, edit.fields)
    return requirementsApi.resolve(id, { baseVersion, itemId: item.id, how: 'new', item: said })
  }

  return {
    edits,
    /** Those in which something was written for the list itself, rather than to settle a dispute. */
    written: edits.filter((edit) => !edit.resolves && isChanged(edit)),
    /** Takes the place of editors in which nothing was written. */
    open: (edit: ItemEdit) =>
      change((held) => [...held.filter((each) => isChanged(each) && !isSame(each, edit)), edit]),
    update,
    close,
    closeUnchanged: () => change((held) => held.filter(isChanged)),

    /** All in one change, which is taken or refused as a whole. What was typed meanwhile stays open, and counts as unsaved. */
    async save(given: ItemEdit[]): Promise<boolean> {
      // Saving must not pass over a colleague's change to one of these items unasked.
      const bases = given.map((edit) => (isOvertaken(edit, itemOf(edit, content)) && edit.openedOn) || currentVersion)
      const tried = given.map((edit) => ({
        ...(itemOf(edit, content) && !edit.sent ? edit : markSent(edit, content)),
        openedOn: undefined,
      }))
      for (const edit of tried) update(edit)
      const saving = request(tried, Math.min(...bases))
      if (!(await run(saving, requirementSaveNotice))) return false
      const { currentVersion: openedOn } = (await saving).requirement
      let isAll = true
      change((held) =>
        held.flatMap((each) => {
          const saved = tried.find((edit) => isSame(edit, each))
          if (!saved) return each
          if (saidIn(each) === saidIn(saved)) return []
          isAll = false
          const item = saved.item && { ...saved.item, ...saved.fields }
          return { ...markSent(saved, content), item, fields: each.fields, openedOn }
        }),
      )
      return isAll
    },
  }
}
