import type { DeliveredContent } from '../../api/live/requirements'
import type { ItemRef } from '../../api/platform/requirements'

export const COVERAGES = ['covered', 'partial', 'uncovered'] as const
export const MAX_DECOMPOSITION_TITLE_CHARS = 80
export const MAX_ROLE_NAME_CHARS = 40
export const MAX_MATERIAL_NAME_CHARS = 120
export const AUDIO_FILE_PATTERN = /\.(mp3|m4a|wav|aac|flac|ogg|opus|amr|wma)$/i

export const requirementItemKey = ({ requirementId, itemId }: ItemRef) => `${requirementId}:${itemId}`

export const sameItem = (one: ItemRef) => (other: ItemRef) => requirementItemKey(one) === requirementItemKey(other)

export const refOf = ({ requirementId, itemId }: ItemRef): ItemRef => ({ requirementId, itemId })

export const itemsOf = (content: Pick<DeliveredContent, 'blocks'> | null) =>
  Object.entries(content?.blocks ?? {}).flatMap(([block, items]) => items.map(({ id, line }) => ({ id, line, block })))

export function untakenItems<Item extends ItemRef>(items: readonly Item[], roles: readonly { items: ItemRef[] }[]) {
  const taken = new Set(roles.flatMap((role) => role.items.map(requirementItemKey)))
  return items.filter((item) => !taken.has(requirementItemKey(item)))
}
