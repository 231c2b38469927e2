import { type ComponentType, createContext } from 'react'
import { createStore } from '@/core/store'
import type { EntityType } from '@/core/text/entity-ids'

interface ReferenceChips extends Record<EntityType | 'mention', ComponentType<{ id: string }>> {
  msgref: ComponentType<{ n: number }>
}

const useChips = createStore<Partial<ReferenceChips>>(() => ({}))

/** The conversation says here what draws mentions and references. Without a chip, they stand as they were written. */
export const registerReferenceChips = (chips: Partial<ReferenceChips>) => useChips.setState(chips)

/** The conversation within which "#12" is meant. */
export const MessageConversationContext = createContext<string | null>(null)

export function IdReference({ kind, id }: { kind: EntityType | 'mention'; id: string }) {
  const Chip = useChips((chips) => chips[kind])
  if (Chip) return <Chip id={id} />
  return kind === 'mention' ? `@${id}` : id
}

export function MessageReference({ n }: { n: number }) {
  const Chip = useChips((chips) => chips.msgref)
  return Chip ? <Chip n={n} /> : `#${n}`
}
