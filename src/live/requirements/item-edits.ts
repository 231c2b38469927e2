// The items of requirements that are being edited. A text that was neither saved nor cancelled outlives its editor: one
// press closes the dialog, or opens another item.
import type { RequirementContent, RequirementFields, RequirementItem } from '@/core/api/live/requirements'
import { blockFields } from '@/core/rules/live/requirements'
import { onContextChange } from '@/core/session/session'
import { createStore } from '@/core/store'
import { tolerate } from '../failures'
import { requirementsApi } from './api'

export interface ItemEdit {
  block: string
  /** As it was when the editor opened; none for a new one. */
  item?: RequirementItem
  /** The new text settles the item's dispute. */
  resolves: boolean
  /** The version that the editor opened on, until a save has been tried. */
  openedOn?: number
  fields: RequirementFields
  /** The texts of a new item that were sent, and the items that its block held before. */
  sent?: { texts: string[]; beside: string[] }
}

const NONE: ItemEdit[] = []

const useEdits = createStore<{ byRequirement: Record<string, ItemEdit[]> }>(() => ({ byRequirement: {} }))
onContextChange(() => useEdits.setState({ byRequirement: {} }))

const isSame = (one: ItemEdit, other: ItemEdit) =>
  one.block === other.block && one.item?.id === other.item?.id && one.resolves === other.resolves

const textOf = (block: string, fields: RequirementFields) => JSON.stringify(blockFields(block, fields))

const isChanged = ({ block, item, fields }: ItemEdit) => textOf(block, item ?? {}) !== textOf(block, fields)

/** The new item that was added though its answer was lost. Sent again as new, it would stand there twice. */
export const arrivedItem = ({ block, sent }: ItemEdit, { [block]: items = [] }: RequirementContent) =>
  sent && items.find((item) => !sent.beside.includes(item.id) && sent.texts.includes(textOf(block, item)))

export function markSent(edit: ItemEdit, { [edit.block]: items = [] }: RequirementContent): ItemEdit {
  const { texts, beside } = edit.sent ?? { texts: [], beside: items.map(({ id }) => id) }
  return { ...edit, sent: { texts: [...texts, textOf(edit.block, edit.fields)], beside } }
}

/** Without an answer, the newest list tells whether the item was added. */
export async function addItem(requirementId: string, baseVersion: number, edit: ItemEdit) {
  const { block, fields } = edit
  try {
    return await requirementsApi.edit(requirementId, baseVersion, {
      upsert: [{ block, ...blockFields(block, fields) }],
    })
  } catch (failure) {
    const newest = await tolerate(() => requirementsApi.detail(requirementId))
    const item = newest && arrivedItem(edit, newest.content)
    if (!item || textOf(block, item) !== textOf(block, fields)) throw failure
    return { requirement: newest.requirement, version: 0, written: true, summary: null }
  }
}

export function useItemEdits(requirementId: string) {
  const edits = useEdits(({ byRequirement }) => byRequirement[requirementId]) ?? NONE
  const change = (next: (held: ItemEdit[]) => ItemEdit[]) =>
    useEdits.setState(({ byRequirement }) => ({
      byRequirement: { ...byRequirement, [requirementId]: next(byRequirement[requirementId] ?? NONE) },
    }))
  return {
    edits,
    /** Takes the place of editors in which nothing was written. */
    open: (edit: ItemEdit) =>
      change((held) => [...held.filter((each) => isChanged(each) && !isSame(each, edit)), edit]),
    update: (edit: ItemEdit) => change((held) => held.map((each) => (isSame(each, edit) ? edit : each))),
    close: (edit: ItemEdit) => change((held) => held.filter((each) => !isSame(each, edit))),
    closeUnchanged: () => change((held) => held.filter(isChanged)),
  }
}
