import { type MouseEvent, type ReactNode, useRef } from 'react'
import { useTranslate } from '@/core/i18n'
import { IconButton } from '../button'
import { joinClassNames } from '../class-names'
import { IconClose } from '../icons'
import { useInitialFocus } from './focus'
import { Layer } from './layer'

interface ModalDialogProps {
  title: string
  subtitle?: ReactNode
  /** The dialog never closes itself: whoever drew it takes it away. */
  onClose: () => void
  /** While work is under way, Escape and a press outside do nothing. */
  held?: boolean
  closeDisabled?: boolean
  width?: number
  /** Buttons that stay in sight while the body scrolls. A submit button names its form with `form`. */
  footer?: ReactNode
  className?: string
  children: ReactNode
}

export function ModalDialog(props: ModalDialogProps) {
  const { title, subtitle, onClose, held, closeDisabled, width = 480, footer, className, children } = props
  const t = useTranslate()
  const panel = useRef<HTMLDivElement>(null)
  useInitialFocus(panel)
  const dismiss = () => held || onClose()

  // On the press, not the click: a selection dragged out of the panel ends in a click on the overlay.
  function closeFromOverlay(event: MouseEvent) {
    if (event.target !== event.currentTarget) return
    event.preventDefault()
    dismiss()
  }

  return (
    <Layer modal onClose={dismiss}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has Escape and the close button */}
      <div className="kovra-shell kv-modal-overlay" onMouseDown={closeFromOverlay}>
        <div
          ref={panel}
          role="dialog"
          aria-modal
          aria-label={title}
          tabIndex={-1}
          className={joinClassNames('kv-popover kv-modal-panel', className)}
          style={{ maxWidth: width }}
        >
          <div className="kv-modal-head">
            <div>
              <h2>{title}</h2>
              {subtitle && <p>{subtitle}</p>}
            </div>
            <IconButton label={t('common.close')} disabled={closeDisabled} onClick={onClose}>
              <IconClose />
            </IconButton>
          </div>
          <div className="kv-modal-body">{children}</div>
          {footer && <div className="kv-modal-foot justify-end">{footer}</div>}
        </div>
      </div>
    </Layer>
  )
}
