import { errorMessage } from '@/core/errors'
import { useTranslate } from '@/core/i18n'
import { useStatusToast } from '@/core/stores/status-toast'
import { Button } from '@/ui/button'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import type { DesktopSessionHandle } from '../desktop/use-desktop-session'

interface HandBackPromptProps {
  session: Pick<DesktopSessionHandle, 'busy' | 'release'>
  onCloseWindow(): void
  onCancel(): void
}

export function HandBackPrompt({ session, onCloseWindow, onCancel }: HandBackPromptProps) {
  const t = useTranslate()

  // The window's own error line goes with the window, and the employee would stay paused unnoticed.
  const sayFailure = (failure: unknown) =>
    useStatusToast.getState().show(t('desktop.handBackFailed', { error: errorMessage(failure) }))
  const handBack = () => session.release().catch(sayFailure).finally(onCloseWindow)

  const answers = (
    <>
      <Button variant="ghost" onClick={onCancel}>
        {t('desktop.cancel')}
      </Button>
      <Button onClick={onCloseWindow}>{t('desktop.keepAndClose')}</Button>
      <Button variant="primary" data-autofocus busy={session.busy} onClick={handBack}>
        {t('desktop.handBackAndClose')}
      </Button>
    </>
  )
  return (
    <ModalDialog role="alertdialog" title={t('desktop.handBackTitle')} footer={answers} onClose={onCancel}>
      <p>{t('desktop.handBackBody')}</p>
    </ModalDialog>
  )
}
