import { useTranslate } from '@/core/i18n'
import { Button } from '../button'
import { ModalDialog } from './modal-dialog'

export interface ConfirmOptions {
  title?: string
  message: string
  confirmLabel?: string
  /** Draws the answer in red and starts on "Cancel", so that a stray Enter destroys nothing. */
  destructive?: boolean
}

export function ConfirmDialog({ onAnswer, ...options }: ConfirmOptions & { onAnswer: (confirmed: boolean) => void }) {
  const t = useTranslate()
  const { title = t('confirm.title'), confirmLabel = t('askText.confirm'), destructive = false } = options
  const decline = () => onAnswer(false)
  const answers = (
    <>
      <Button autoFocus={destructive} onClick={decline}>
        {t('common.cancel')}
      </Button>
      <Button autoFocus={!destructive} variant={destructive ? 'danger' : 'primary'} onClick={() => onAnswer(true)}>
        {confirmLabel}
      </Button>
    </>
  )
  return (
    <ModalDialog title={title} width={440} onClose={decline} footer={answers}>
      <p role="alert" className="kv-prompt-message">
        {options.message}
      </p>
    </ModalDialog>
  )
}
