import type { ReactNode } from 'react'
import { Layer } from './layer'
import type { ContextMenuItem } from './menu-item'
import { onDemand } from './on-demand'
import type { Point } from './placement'

export interface ActionSheetProps {
  items: ContextMenuItem[]
  onClose: () => void
  /** Where the finger is: the sheet grows from there. Without it, the sheet rises from the lower edge. */
  anchor?: Point | null
  caption?: string
  /** What stands above the items, such as a row of reactions. */
  header?: ReactNode
  width?: number
  /** Pixels kept free at the window's edges. */
  edge?: number
}

const SheetPanel = onDemand(async () => (await import('./sheet-panel')).SheetPanel)

/** The phone's menu, over a dimmed page. */
export function ActionSheet(props: ActionSheetProps) {
  return (
    <Layer modal onClose={props.onClose}>
      <SheetPanel {...props} />
    </Layer>
  )
}

export function LongPressSheet({ open, ...sheet }: ActionSheetProps & { open: boolean }) {
  return open && <ActionSheet {...sheet} />
}
