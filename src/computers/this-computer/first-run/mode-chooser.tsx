import { useState } from 'react'
import { saveComputerMode, useComputerModeChoice } from '@/core/device/computer-mode'
import { useHelperStatus } from '@/core/device/helper-status'
import { useTranslate } from '@/core/i18n'
import { getActiveCompanyId } from '@/core/session/session'
import { LogoMark } from '@/ui/brand'
import { Button } from '@/ui/button'
import { IconArrowLeft, IconMonitor } from '@/ui/icons'
import { useRequest } from '@/ui/use-request'
import { WindowTitleBar } from '@/ui/window-title-bar'
import { ComputerPage } from '../computer-page'
import { SetupWindow, SignOutButton } from '../parts'

/** Asks whether this computer should run employees too, and if so leads through its setup. */
export function ComputerModeChooser({ onChosen }: { onChosen(): void }) {
  const t = useTranslate()
  const [step, setStep] = useState<'ask' | 'setup'>('ask')

  function later() {
    saveComputerMode(getActiveCompanyId(), 'runtime')
    onChosen()
  }

  return (
    <SetupWindow top={<WindowTitleBar />}>
      {step === 'ask' ? (
        <Question onYes={() => setStep('setup')} onNo={onChosen} />
      ) : (
        <>
          <header className="kv-setup-head">
            <Button autoFocus variant="ghost" icon={<IconArrowLeft />} onClick={() => setStep('ask')}>
              {t('computer.back')}
            </Button>
            <h1>{t('computer.mode.runtime')}</h1>
            <p>{t('computer.mode.runtimeBody')}</p>
          </header>
          <ComputerPage firstRun />
        </>
      )}
      <footer className="kv-actions justify-center">
        {step === 'setup' && (
          <Button variant="ghost" onClick={later}>
            {t('computer.later')}
          </Button>
        )}
        <SignOutButton />
      </footer>
    </SetupWindow>
  )
}

function Question({ onYes, onNo }: { onYes(): void; onNo(): void }) {
  const t = useTranslate()
  const supported = useHelperStatus().status?.supported ?? true
  const { choose } = useComputerModeChoice()
  const { busy, run } = useRequest()

  const answer = (yes: boolean) =>
    run(async () => {
      await choose(yes ? 'runtime' : 'workspace')
      if (yes) onYes()
      else onNo()
    })

  return (
    <div className="kv-setup-question">
      <LogoMark size={40} />
      <h1>{t(supported ? 'computer.followUp.title' : 'computer.unsupportedTitle')}</h1>
      <p>{t(supported ? 'computer.followUp.body' : 'computer.unsupportedBody')}</p>
      <div className="kv-setup-stack">
        {supported && (
          <Button variant="primary" size="wide" icon={<IconMonitor />} disabled={busy} onClick={() => answer(true)}>
            {t('computer.followUp.yes')}
          </Button>
        )}
        <Button variant={supported ? 'plain' : 'primary'} size="wide" disabled={busy} onClick={() => answer(false)}>
          {t('computer.followUp.no')}
        </Button>
      </div>
      {supported && <small className="kv-hint">{t('computer.followUp.dedicatedHint')}</small>}
    </div>
  )
}
