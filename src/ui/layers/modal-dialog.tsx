import { useRef } from 'react'
import { useTranslate } from '@/core/i18n'
import { type DialogContent, DialogFrame } from './dialog-frame'
import { useInitialFocus } from './focus'
import { Layer } from './layer'

export interface ModalDialogProps extends DialogContent {
  /** The dialog never closes itself: whoever drew it takes it away. */
  onClose: () => void
  /** While work is under way, Escape and a press outside do nothing. */
  held?: boolean
  closeDisabled?: boolean
  role?: 'alertdialog'
}

export function ModalDialog({ onClose, held, closeDisabled, width = 480, ...content }: ModalDialogProps) {
  const t = useTranslate()
  const panel = useRef<HTMLDivElement>(null)
  useInitialFocus(panel)
  const dismiss = () => held || onClose()
  const closeButton = { label: t('common.close'), disabled: closeDisabled, onClick: onClose }

  return (
    <Layer modal onClose={dismiss}>
      <DialogFrame {...content} ref={panel} width={width} closeButton={closeButton} onPressOutside={dismiss} />
    </Layer>
  )
}
