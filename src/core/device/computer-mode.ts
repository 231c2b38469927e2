// How this computer is used for a company: as a workbench, also to run employees, or for employees alone.
import { useState } from 'react'
import { COMPUTER_MODES, type ComputerMode } from '../rules/computers/this-computer'
import { oneOf } from '../rules/values'
import { getActiveCompanyId } from '../session/session'
import { readStored, writeStored } from '../storage'
import { getComputerHelper } from './bridge'
import { DESKTOP_PURPOSE_EVENT } from './window-events'

const modeKey = (companyId: string) => `kovra.desktop-mode.${companyId}`

export const loadComputerMode = (companyId: string | null): ComputerMode | null =>
  companyId ? oneOf(COMPUTER_MODES, readStored(modeKey(companyId)), null) : null

export function saveComputerMode(companyId: string | null, mode: ComputerMode): void {
  if (companyId) writeStored(modeKey(companyId), mode)
}

export function useComputerModeChoice() {
  const [mode, setMode] = useState(() => loadComputerMode(getActiveCompanyId()))

  async function choose(chosen: ComputerMode): Promise<void> {
    setMode(chosen)
    saveComputerMode(getActiveCompanyId(), chosen)
    try {
      await getComputerHelper()?.setHostMode({ enabled: chosen === 'host' })
    } catch (error) {
      console.warn('[kovra] the desktop app did not take the computer mode', error)
    }
    window.dispatchEvent(new Event(DESKTOP_PURPOSE_EVENT))
  }

  return { mode, choose }
}
