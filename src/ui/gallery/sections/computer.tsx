import { useState } from 'react'
import { COMPUTER_MODES, type ComputerMode } from '@/core/rules/computers/this-computer'
import { ComputerModePicker } from '../../computer-mode'
import { PairingCodeExpiry, PairingLauncherNotice } from '../../pairing'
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
      <Specimen name="PairingCodeExpiry" columns>
        {[600, 45, 0].map((remaining) => (
          <PairingCodeExpiry key={remaining} remaining={remaining} busy={false} onRegenerate={() => {}} />
        ))}
      </Specimen>
    </>
  )
}
