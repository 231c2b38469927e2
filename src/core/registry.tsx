import type { ComponentType, ReactNode } from 'react'
import { lazyPiece, toastLoadFailure } from './lazy-piece'
import type { Slots } from './slots'

export type SlotName = keyof Slots

type Loader<Props> = () => Promise<ComponentType<Props>>

/** What a feature's `slots.ts` exports: the slots that it draws, each by a lazy import. */
export type SlotTable = { [Name in SlotName]?: Loader<Slots[Name]> }

interface Filling<Props> {
  props: Props
  /** Stands in the slot while its code loads, and for good when the code can't be fetched. */
  fallback?: ReactNode
  /** The slot is a whole page or window, whose error boundary offers to try again. */
  whole?: boolean
}

const provided = new Map<SlotName, ReturnType<typeof slotPiece>>()

function slotPiece(load: Loader<object>) {
  async function loadFilled() {
    const Content = await load()
    return ({ props }: Filling<object>) => <Content {...props} />
  }
  return lazyPiece(loadFilled, {
    standIn: ({ fallback }) => fallback,
    onFailure(error, { props, whole }) {
      if (whole) throw error
      toastLoadFailure(error)
      // A dialog that counts as open without being there could never be opened again.
      if ('onClose' in props && props.onClose instanceof Function) props.onClose()
    },
  })
}

export function provideSlots(loaders: SlotTable): void {
  for (const [name, load] of Object.entries(loaders) as [SlotName, Loader<object>][])
    provided.set(name, slotPiece(load))
}

/** Fetches a piece's code before it is drawn. */
export const preloadSlot = (name: SlotName): void => provided.get(name)?.preload()

/** Shows a piece of another feature without importing it. */
export function Slot<Name extends SlotName>({ name, ...filling }: { name: Name } & Filling<Slots[Name]>) {
  const Piece = provided.get(name)
  return Piece ? <Piece {...filling} /> : filling.fallback
}
