import { type MouseEvent, useState } from 'react'
import { Layer } from './layer'
import { onDemand } from './on-demand'
import type { PopoverProps } from './popover-panel'

const PopoverPanel = onDemand(async () => (await import('./popover-panel')).PopoverPanel)

export const preloadPopover = PopoverPanel.preload

/** Paper that floats beside an element or a point for as long as it is drawn. */
export function Popover(props: PopoverProps) {
  const { anchor, onClose, keepFocus } = props
  return (
    <Layer onClose={onClose} opener={anchor instanceof Element ? anchor : undefined} returnsFocus={!keepFocus}>
      <PopoverPanel {...props} />
    </Layer>
  )
}

/** Spread `trigger` on a button, and draw the popover while there is an `anchor`. */
export function usePopover(kind: 'dialog' | 'menu' = 'dialog', preload: () => void = preloadPopover) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null)
  const trigger = {
    'aria-haspopup': kind,
    'aria-expanded': anchor !== null,
    onPointerEnter: preload,
    onFocus: preload,
    onClick({ currentTarget }: MouseEvent<HTMLElement>) {
      // Safari doesn't focus a button that is clicked, which would leave the focus no place to return to.
      currentTarget.focus()
      setAnchor(anchor ? null : currentTarget)
    },
  }
  return { anchor, trigger, close: () => setAnchor(null) }
}
