// The desktop app's window is a workbench, or the console of a computer that is there for digital employees alone.
import { useEffect, useState } from 'react'
import { desktopBridge, getComputerHelper, type WindowMode } from '@/core/device/bridge'
import type { ComputerHelperStatus, ComputerPurpose } from '@/core/device/computer-helper'
import { isDedicatedHost, useHelperStatus, useHostCompany } from '@/core/device/helper-status'
import { DESKTOP_PURPOSE_EVENT } from '@/core/device/window-events'
import { isCompanyManager } from '@/core/rules/company/roles'
import { canManageHost } from '@/core/rules/computers/this-computer'
import { useSession } from '@/core/session/session'

type DesktopScreen = 'loading' | 'purpose' | 'host-console' | 'workspace'

interface DesktopFacts {
  bridge: boolean
  status: Pick<ComputerHelperStatus, 'purpose' | 'hostMode' | 'installed' | 'paired'> | null
  signedIn: boolean
  workbenchOpen: boolean
}

export function desktopScreenFor({ bridge, status, signedIn, workbenchOpen }: DesktopFacts): DesktopScreen {
  if (!bridge) return 'workspace'
  if (!status) return 'loading'
  if (isDedicatedHost(status)) return workbenchOpen ? 'workspace' : 'host-console'
  return signedIn || status.purpose === 'workspace' || status.installed || status.paired ? 'workspace' : 'purpose'
}

function windowModeFor(screen: DesktopScreen, signedIn: boolean): WindowMode | null {
  const modes = {
    loading: null,
    purpose: 'purpose',
    'host-console': 'host',
    workspace: signedIn ? 'workspace' : 'signin',
  } as const
  return modes[screen]
}

export function windowCanManage(screen: DesktopScreen, signedIn: boolean, role: string | undefined): boolean {
  if (screen === 'host-console') return canManageHost(signedIn, role)
  return screen === 'workspace' && signedIn && isCompanyManager(role)
}

/** A dedicated computer lends its window to the workbench until its purpose changes or the person signs out. */
function useWorkbench(purpose: ComputerHelperStatus['purpose']) {
  const [open, setOpen] = useState(false)
  const [openedUnder, setOpenedUnder] = useState(purpose)
  if (openedUnder !== purpose) {
    setOpenedUnder(purpose)
    setOpen(false)
  }
  useEffect(() => {
    const close = () => setOpen(false)
    window.addEventListener(DESKTOP_PURPOSE_EVENT, close)
    const stopWatching = useSession.subscribe((now, before) => before.token && !now.token && close())
    return () => {
      window.removeEventListener(DESKTOP_PURPOSE_EVENT, close)
      stopWatching()
    }
  }, [])
  return [open, setOpen] as const
}

export function useDesktopMode() {
  const { status, failure, refresh } = useHelperStatus()
  // A helper that has only ever failed must not keep the window blank.
  const bridge = getComputerHelper() !== null && (status !== null || failure === null)
  const signedIn = useSession((session) => session.token !== null)
  const role = useHostCompany(status)?.role
  const [workbenchOpen, setWorkbenchOpen] = useWorkbench(status?.purpose)
  // Older apps report no purpose, so their status alone would never leave the chooser.
  const [workspaceChosen, setWorkspaceChosen] = useState(false)

  const wanted = desktopScreenFor({ bridge, status, signedIn, workbenchOpen })
  const screen = wanted === 'purpose' && workspaceChosen ? 'workspace' : wanted
  const mode = bridge ? windowModeFor(screen, signedIn) : null
  const canManage = windowCanManage(screen, signedIn, role)
  useEffect(() => {
    if (mode) desktopBridge()?.kovraWindow?.setMode?.({ mode, canManage })
  }, [mode, canManage])

  return {
    screen,
    borrowedSignIn: screen === 'workspace' && workbenchOpen && !signedIn,
    onPurposeChosen(purpose: ComputerPurpose) {
      setWorkspaceChosen(purpose === 'workspace')
      void refresh()
    },
    openWorkbench: () => setWorkbenchOpen(true),
    backToConsole: () => setWorkbenchOpen(false),
  }
}
