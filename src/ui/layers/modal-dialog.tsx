import { useRef } from 'react'
import { useTranslate } from '@/core/i18n'
import { type DialogContent, DialogFrame } from './dialog-frame'
import { useInitialFocus } from './focus'
import { Layer } from './layer'

export interface ModalDialogProps extends DialogContent {
  /** The dialog never closes itself: whoever drew it takes it away. */
  onClose: () => void
  /** While a request is under way whose outcome matters, nothing closes the dialog. */
  held?: boolean
  /** `false` lets the close button, and only that, give up what `held` waits for. */
  closeDisabled?: boolean
  role?: 'alertdialog'
}

export function ModalDialog({ onClose, held, closeDisabled = held, width = 480, ...content }: ModalDialogProps) {
  const t = useTranslate()
  const panel = useRef<HTMLDivElement>(null)
  useInitialFocus(panel)
  const closeButton = { label: t('common.close'), disabled: closeDisabled, onClick: onClose }

  return (
    <Layer modal onClose={onClose}>
      <DialogFrame {...content} {...{ held, width, closeButton }} ref={panel} onPressOutside={onClose} />
    </Layer>
  )
}
