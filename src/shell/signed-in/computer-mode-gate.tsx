import { type ReactNode, useEffect, useRef, useState } from 'react'
import { getComputerHelper } from '@/core/device/bridge'
import { loadComputerMode } from '@/core/device/computer-mode'
import { isDedicatedHost } from '@/core/device/helper-status'
import { IS_DESKTOP_SHELL } from '@/core/device/surface'
import { wouldLose } from '@/core/device/unsaved'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { isCompanyManager } from '@/core/rules/company/roles'
import { needsComputerModeChoice } from '@/core/rules/computers/this-computer'
import { getActiveCompanyId } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { useCompanyRole } from '@/core/stores/company-role'
import { countOwnComputers, onComputerPaired, useComputers } from '@/core/stores/computers'
import { useConversations } from '@/core/stores/conversations'
import { useParticipants } from '@/core/stores/participants'
import { Button } from '@/ui/button'
import { ComputerModeSetup } from '@/ui/computer-mode'
import { IconArrowLeft } from '@/ui/icons'
import { isImeComposing } from '@/ui/keyboard'
import { useEscapeToClose } from '@/ui/layers/escape-stack'

const showEmployees = () => useApp.getState().setView('agents')

/** Control or Command + Shift + O asks for the chooser, which stays until one more computer is paired. Members pair none. */
function useForcedChooser() {
  const manages = isCompanyManager(useCompanyRole())
  const [forced, setForced] = useState(false)
  useEffect(() => {
    if (!manages) return
    function toggle(event: KeyboardEvent) {
      if (isImeComposing(event)) return
      if (!(event.ctrlKey || event.metaKey) || !event.shiftKey || event.code !== 'KeyO') return
      event.preventDefault()
      // It takes the place of the whole shell, with all that is under way there.
      setForced((isForced) => !isForced && !wouldLose())
    }
    window.addEventListener('keydown', toggle)
    return () => window.removeEventListener('keydown', toggle)
  }, [manages])
  useEffect(() => {
    if (!forced) return
    return onComputerPaired(() => {
      setForced(false)
      showEmployees()
    })
  }, [forced])
  return { forced, release: () => setForced(false) }
}

function WayBack({ onClick }: { onClick(): void }) {
  const t = useTranslate()
  useEscapeToClose(onClick)
  return (
    <Button className="kv-entry-back" variant="ghost" size="small" icon={<IconArrowLeft />} onClick={onClick}>
      {t('computer.back')}
    </Button>
  )
}

/** Asks an owner or admin of a fresh desktop app how this computer is to be used. */
export function ComputerModeGate({ children }: { children: ReactNode }) {
  const helper = getComputerHelper()
  const host = useResource(helper && 'agent-host', async () => helper?.status()).data
  const [modeChosen, setModeChosen] = useState(() => loadComputerMode(getActiveCompanyId()) !== null)
  const { forced, release } = useForcedChooser()
  const needed = needsComputerModeChoice({
    localRuntimeManagement: IS_DESKTOP_SHELL,
    dedicatedHost: host ? isDedicatedHost(host) : false,
    role: useCompanyRole(),
    computersLoaded: useComputers((computers) => computers.loaded),
    hasOwnComputer: useComputers(countOwnComputers) > 0,
    modeChosen,
  })

  const wasNeeded = useRef(needed)
  useEffect(() => {
    if (wasNeeded.current && !needed) {
      void useParticipants.getState().load()
      void useConversations.getState().reload()
      showEmployees()
    }
    wasNeeded.current = needed
  }, [needed])

  function onChosen() {
    setModeChosen(true)
    release()
  }
  if (!needed && !forced) return children
  return (
    <>
      <ComputerModeSetup onChosen={onChosen} />
      {!needed && <WayBack onClick={release} />}
    </>
  )
}
