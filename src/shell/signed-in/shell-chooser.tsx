import { useEffect, useRef } from 'react'
import { phonePlugin } from '@/core/device/bridge'
import { hasUnsaved, wouldLose } from '@/core/device/unsaved'
import { isMobileNow } from '@/core/device/window-size'
import { useBrandText, useTranslate } from '@/core/i18n'
import { lazyPiece, toastLoadFailure } from '@/core/lazy-piece'
import { useKovraNav } from '@/core/navigation/nav'
import { useApp } from '@/core/stores/app'
import { useComputerPanel } from '@/core/stores/computer-panel'
import { useFeatures, useFeaturesFailed, useFeaturesUsable } from '@/core/stores/features'
import { useFileTransfers } from '@/core/stores/file-transfers'
import { EmailComposer } from '@/messaging/email/email-composer'
import { GroupDialogs } from '@/messaging/groups/group-dialogs'
import { Button } from '@/ui/button'
import { WaitingPage } from '@/ui/entry-page'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { StatusToast } from '@/ui/layers/status-toast'

const standIn = () => <ShellLoading />
const DesktopShell = lazyPiece(async () => (await import('../desktop/desktop-shell')).DesktopShell, { standIn })
const MobileShell = lazyPiece(async () => (await import('../phone/mobile-shell')).MobileShell, { standIn })
const ComputerPanelHost = lazyPiece(async () => (await import('../computer-panel-host')).ComputerPanelHost, {
  onFailure(error) {
    toastLoadFailure(error)
    useComputerPanel.getState().close()
  },
})

/** The shell's code need not wait for the answers about the person and the company. */
export const preloadShell = () => (isMobileNow() ? MobileShell : DesktopShell).preload()

const loadFeatures = () => void useFeatures.getState().load()

function ShellLoading() {
  const t = useTranslate()
  const brand = useBrandText()
  const failed = useFeaturesFailed()
  if (!failed) return <WaitingPage text={t('loading.shell')} />
  return (
    <WaitingPage
      text={brand('kovra.shell.offline')}
      action={<Button onClick={loadFeatures}>{brand('kovra.shell.retry')}</Button>}
    />
  )
}

/** Beneath everything else: Back ends the phone app only on its first page, and loses nothing unasked. */
function useLastBack(mobile: boolean): void {
  useEscapeToClose((key) => {
    const [nav, app] = [useKovraNav.getState(), useApp.getState()]
    const isFirst = mobile ? app.view === 'conversations' : !nav.canGoBack()
    const isAtStake = isFirst ? wouldLose() : hasUnsaved(document.querySelector('main'))
    if (key === 'escape' || (isFirst && !isAtStake)) return 'pass'
    function leave() {
      if (isFirst) void phonePlugin('App')?.exitApp()
      else if (mobile) app.setView('conversations')
      else nav.back()
    }
    if (!isAtStake) return leave()
    void import('@/ui/layers/prompts')
      .then(({ askToLeave }) => askToLeave())
      .then((confirmed) => confirmed && leave(), toastLoadFailure)
  })
}

/** The company's features decide what the shells offer, so they come first. */
export function ShellChooser({ mobile }: { mobile: boolean }) {
  const usable = useFeaturesUsable()
  const panelSession = useComputerPanel((panel) => panel.session)
  const hasTransfers = useFileTransfers(({ running }) => Object.keys(running).length > 0)
  const hadDesktop = useRef(false)
  hadDesktop.current ||= usable && !mobile
  useEffect(loadFeatures, [])
  useLastBack(mobile)
  if (!usable) return <ShellLoading />
  return (
    <>
      {mobile ? <MobileShell followsDesktop={hadDesktop.current} /> : <DesktopShell />}
      {(panelSession || hasTransfers) && <ComputerPanelHost session={panelSession} />}
      <EmailComposer />
      <GroupDialogs />
      <StatusToast />
    </>
  )
}
