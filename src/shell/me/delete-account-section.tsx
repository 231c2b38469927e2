import { useState } from 'react'
import { api } from '@/core/api'
import { useBaseTranslate } from '@/core/i18n'
import { useSession } from '@/core/session/session'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { useRequest } from '@/ui/use-request'
import { startPush, stopPush } from '../push/phone-push'
import { SettingText } from './settings'

async function deleteAccount() {
  // Afterwards there is no session left to do it with.
  await stopPush()
  try {
    await api.deleteAccount()
  } catch (failure) {
    void startPush()
    throw failure
  }
  useSession.getState().clear()
}

export function DeleteAccountSection() {
  const t = useBaseTranslate()
  const [stage, setStage] = useState<'idle' | 'confirm' | 'cancelled'>('idle')
  const { busy, error, run, setError } = useRequest()

  function enter(next: typeof stage) {
    setStage(next)
    setError(null)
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
        <SettingText label={t('push.deleteTitle')} hint={t('push.deleteSub')} />
      </button>
    )
  }
  return (
    <div className="kv-privacy">
      <h3 className="kv-row-title kv-text-red">{t('push.deleteConfirmTitle')}</h3>
      <p>{t('push.deleteConfirmBody')}</p>
      {error && <FieldError>{error}</FieldError>}
      <div className="flex gap-2">
        <Button size="wide" autoFocus disabled={busy} onClick={() => enter('cancelled')}>
          {t('push.deleteCancel')}
        </Button>
        <Button size="wide" variant="danger" busy={busy} onClick={() => run(deleteAccount)}>
          {t(busy ? 'push.deleteBusy' : 'push.deleteConfirmBtn')}
        </Button>
      </div>
    </div>
  )
}
