import { errorMessage } from '@/core/errors'
import { translate, useTranslate } from '@/core/i18n'
import { useStatusToast } from '@/core/stores/status-toast'
import { Button } from '@/ui/button'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import type { DesktopSessionHandle } from '../desktop/use-desktop-session'

interface HandBackPromptProps {
  session: Pick<DesktopSessionHandle, 'busy' | 'release'>
  onCloseWindow(): void
  onCancel(): void
}

/** For a window that closes. Its own error line goes with it, and the employee would stay paused unnoticed. */
export const handBack = (session: Pick<DesktopSessionHandle, 'release'>) =>
  session
    .release()
    .catch((failure) =>
      useStatusToast.getState().show(translate('desktop.handBackFailed', { error: errorMessage(failure) })),
    )

export function HandBackPrompt({ session, onCloseWindow, onCancel }: HandBackPromptProps) {
  const t = useTranslate()

  const answers = (
    <>
      <Button variant="ghost" onClick={onCancel}>
        {t('desktop.cancel')}
      </Button>
      <Button onClick={onCloseWindow}>{t('desktop.keepAndClose')}</Button>
      <Button
        variant="primary"
        data-autofocus
        busy={session.busy}
        onClick={() => handBack(session).finally(onCloseWindow)}
      >
        {t('desktop.handBackAndClose')}
      </Button>
    </>
  )
  return (
    <ModalDialog
      role="alertdialog"
      className="kv-control-dialog"
      title={t('desktop.handBackTitle')}
      footer={answers}
      onClose={onCancel}
    >
      <p>{t('desktop.handBackBody')}</p>
    </ModalDialog>
  )
}
