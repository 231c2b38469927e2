import type { MouseEvent, ReactNode, Ref } from 'react'
import { hasUnsaved } from '@/core/device/unsaved'
import { IconButton } from '../button'
import { joinClassNames } from '../class-names'
import { IconClose } from '../icons'

export interface DialogContent {
  title: string
  /** Stands before the title: an icon or a swatch. */
  mark?: ReactNode
  subtitle?: ReactNode
  width?: number
  /** Stays in sight between the head and the body: tabs, a toolbar, a pager. */
  bar?: ReactNode
  /** Buttons that stay in sight while the body scrolls. A submit button names its form with `form`. */
  footer?: ReactNode
  /** A drawer's body is a tab stop: it is often long and only read, and the keyboard must be able to scroll it. */
  focusableBody?: boolean
  className?: string
  children?: ReactNode
}

interface DialogFrameProps extends DialogContent {
  ref: Ref<HTMLDivElement>
  role?: 'dialog' | 'alertdialog'
  /** Stands above the head: the way back to a call that the dialog covers. */
  wayBack?: ReactNode
  /** In place of the written title. */
  head?: ReactNode
  closeButton?: { label: string; disabled?: boolean; onClick(): void }
  /** While a request is under way whose outcome matters, no stray press takes the dialog away, and nothing the page. */
  held?: boolean
  onPressOutside(): void
}

/** What every dialog and drawer looks like. Layer, Escape and focus are the caller's. */
export function DialogFrame(props: DialogFrameProps) {
  const { ref, role = 'dialog', title, mark, subtitle, width, bar, footer, className, closeButton, children } = props

  // On the press, not the click: a selection dragged out of the panel ends in a click on the overlay.
  function closeFromOverlay(event: MouseEvent) {
    if (event.target !== event.currentTarget) return
    event.preventDefault()
    if (!hasUnsaved(event.currentTarget)) props.onPressOutside()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has Escape and the close button
    <div className="kovra-shell kv-modal-overlay" onMouseDown={closeFromOverlay}>
      <div
        ref={ref}
        {...{ role, 'aria-modal': true, 'aria-label': title }}
        tabIndex={-1}
        data-unsaved={props.held || undefined}
        className={joinClassNames('kv-popover kv-modal-panel', className)}
        style={{ maxWidth: width }}
      >
        {props.wayBack}
        <div className="kv-modal-head">
          {props.head ?? (
            <div>
              <h2>
                {mark}
                {title}
              </h2>
              {subtitle && <p>{subtitle}</p>}
            </div>
          )}
          {closeButton && (
            <IconButton {...closeButton} data-way-out>
              <IconClose />
            </IconButton>
          )}
        </div>
        {bar && <div className="kv-modal-bar">{bar}</div>}
        {children && (
          <div className="kv-modal-body" tabIndex={props.focusableBody ? 0 : undefined}>
            {children}
          </div>
        )}
        {footer && <div className="kv-modal-foot justify-end">{footer}</div>}
      </div>
    </div>
  )
}
