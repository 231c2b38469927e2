// The items of requirements that are being edited. A text that was neither saved nor cancelled outlives its editor: one
// press closes the dialog, or opens another item.
import type { RequirementFields, RequirementItem } from '@/core/api/live/requirements'
import { blockFields } from '@/core/rules/live/requirements'
import { onContextChange } from '@/core/session/session'
import { createStore } from '@/core/store'

export interface ItemEdit {
  block: string
  /** As it was when the editor opened; none for a new one. */
  item?: RequirementItem
  /** The new text settles the item's dispute. */
  resolves: boolean
  /** The version that the editor opened on, until a save has been tried. */
  openedOn?: number
  fields: RequirementFields
}

const NONE: ItemEdit[] = []

const useEdits = createStore<{ byRequirement: Record<string, ItemEdit[]> }>(() => ({ byRequirement: {} }))
onContextChange(() => useEdits.setState({ byRequirement: {} }))

const isSame = (one: ItemEdit, other: ItemEdit) =>
  one.block === other.block && one.item?.id === other.item?.id && one.resolves === other.resolves

const isChanged = ({ block, item, fields }: ItemEdit) =>
  JSON.stringify(blockFields(block, item ?? {})) !== JSON.stringify(blockFields(block, fields))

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
