import type { ComponentProps } from 'react'
import { joinClassNames } from '../class-names'
import { useInitialFocus, wrapTab } from './focus'
import { type Placing, usePlacement } from './placement'

export interface PopoverProps extends Placing, Omit<ComponentProps<'div'>, 'ref' | 'onClose'> {
  onClose: () => void
  label?: string
  /** Leaves the focus in the field that the popover belongs to, also when the popover is pressed. */
  keepFocus?: boolean
}

export function PopoverPanel(props: PopoverProps) {
  const { anchor, placement, gap, lead, edge, flips, onClose, label, keepFocus, className, style, ...panel } = props
  const { refs, floatingStyles } = usePlacement({ anchor, placement, gap, lead, edge, flips })
  useInitialFocus(refs.floating, !keepFocus)

  return (
    <div
      role="dialog"
      aria-label={label}
      tabIndex={-1}
      onKeyDown={wrapTab}
      onMouseDown={keepFocus ? (event) => event.preventDefault() : undefined}
      {...panel}
      ref={refs.setFloating}
      className={joinClassNames('kv-popover kv-floating', className)}
      style={{ ...style, ...floatingStyles }}
    />
  )
}
