import { useState } from 'react'
import { COMPUTER_MODES, type ComputerMode } from '@/core/rules/computers/this-computer'
import { ComputerModePicker, PairingLauncherNotice } from '../../computer-mode'
import { Specimen } from '../section'

export function Section() {
  const [mode, setMode] = useState<ComputerMode>('runtime')
  return (
    <>
      <Specimen name="ComputerModePicker">
        <ComputerModePicker modes={COMPUTER_MODES} mode={mode} onChoose={setMode} />
      </Specimen>
      <Specimen name="PairingLauncherNotice">
        <PairingLauncherNotice />
      </Specimen>
    </>
  )
}
