import { type ComponentType, lazy, type ReactNode, Suspense } from 'react'
import type { Slots } from './slots'

export type SlotName = keyof Slots
type Loaders = { [Name in SlotName]?: () => Promise<ComponentType<Slots[Name]>> }

const provided = new Map<SlotName, ComponentType<object>>()

/** The shell says here, by lazy imports, which feature draws which slot. */
export function provideSlots(loaders: Loaders): void {
  for (const [name, load] of Object.entries(loaders) as [SlotName, () => Promise<ComponentType<object>>][]) {
    provided.set(
      name,
      lazy(async () => ({ default: await load() })),
    )
  }
}

/** Whether any feature draws this slot: a button that would open nothing is left out. */
export const hasSlot = (name: SlotName) => provided.has(name)

interface SlotProps<Name extends SlotName> {
  name: Name
  props: Slots[Name]
  /** Stands in the slot while its code loads, and for good when no feature draws it. */
  fallback?: ReactNode
}

/** Shows a piece of another feature without importing it. */
export function Slot<Name extends SlotName>({ name, props, fallback = null }: SlotProps<Name>) {
  const Piece = provided.get(name)
  if (!Piece) return fallback
  return (
    <Suspense fallback={fallback}>
      <Piece {...props} />
    </Suspense>
  )
}
