import { useState } from 'react'
import { api } from '@/core/api'
import { errorMessage } from '@/core/errors'
import { useBaseTranslate } from '@/core/i18n'
import { useSession } from '@/core/session/session'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { startPush, stopPush } from '../push/phone-push'
import { RowText } from './settings'

export function DeleteAccountSection() {
  const t = useBaseTranslate()
  const [stage, setStage] = useState<'idle' | 'confirm' | 'busy' | 'cancelled'>('idle')
  const [failure, setFailure] = useState<string | null>(null)

  function enter(next: typeof stage, error: string | null = null) {
    setStage(next)
    setFailure(error)
  }

  async function deleteAccount() {
    enter('busy')
    // Afterwards there is no session left to do it with.
    await stopPush()
    try {
      await api.deleteAccount()
      useSession.getState().clear()
    } catch (error) {
      enter('confirm', errorMessage(error))
      void startPush()
    }
  }

  if (stage === 'idle' || stage === 'cancelled') {
    return (
      <button
        type="button"
        className="kv-setting kv-text-red"
        // biome-ignore lint/a11y/noAutofocus: it takes back the focus of the box that stood in its place
        autoFocus={stage === 'cancelled'}
        onClick={() => enter('confirm')}
      >
        <RowText label={t('push.deleteTitle')} hint={t('push.deleteSub')} />
      </button>
    )
  }
  return (
    <div className="kv-privacy">
      <h3 className="kv-row-title kv-text-red">{t('push.deleteConfirmTitle')}</h3>
      <p>{t('push.deleteConfirmBody')}</p>
      {failure && <FieldError>{failure}</FieldError>}
      <div className="flex gap-2">
        <Button size="wide" autoFocus disabled={stage === 'busy'} onClick={() => enter('cancelled')}>
          {t('push.deleteCancel')}
        </Button>
        <Button size="wide" variant="danger" busy={stage === 'busy'} onClick={deleteAccount}>
          {t(stage === 'busy' ? 'push.deleteBusy' : 'push.deleteConfirmBtn')}
        </Button>
      </div>
    </div>
  )
}
