import { useEffect, useState } from 'react'
import { FormField } from '@/ui/forms/form-field'
import { ComputerPage } from './computer-page'
import { ComputerModeChooser } from './first-run/mode-chooser'
import { ComputerOnboarding } from './first-run/onboarding'
import { PurposeChooser } from './first-run/purpose-chooser'
import { HostConsole } from './host/host-console'
import { createHelperStandIn } from './stand-in/helper'
import { helperStates, type StateName, SYSTEMS } from './stand-in/states'

const nothing = () => {}
const SCREENS = {
  ComputerPage: <ComputerPage />,
  HostConsole: <HostConsole onOpenWorkbench={nothing} />,
  PurposeChooser: <PurposeChooser onChosen={nothing} />,
  ComputerModeChooser: <ComputerModeChooser onChosen={nothing} />,
  ComputerOnboarding: <ComputerOnboarding />,
}
const CHOICES = {
  screen: Object.keys(SCREENS) as (keyof typeof SCREENS)[],
  system: SYSTEMS,
  state: Object.keys(helperStates('darwin')) as StateName[],
}

type Choice = { [Name in keyof typeof CHOICES]: (typeof CHOICES)[Name][number] }

/** The desktop app's screens about its own computer, in each state of its helper. */
export function Section() {
  const [choice, setChoice] = useState<Choice>({ screen: 'ComputerPage', system: 'darwin', state: 'installed' })
  return (
    <div className="grid gap-4">
      <div className="kv-actions">
        {(['screen', 'system', 'state'] as const).map((name) => (
          <FormField key={name} label={name}>
            <select
              className="kv-select"
              value={choice[name]}
              onChange={({ target }) => setChoice({ ...choice, [name]: target.value })}
            >
              {CHOICES[name].map((value) => (
                <option key={value}>{value}</option>
              ))}
            </select>
          </FormField>
        ))}
      </div>
      <Played key={Object.values(choice).join()} {...choice} />
    </div>
  )
}

function Played({ screen, system, state }: Choice) {
  const [bridged, setBridged] = useState(false)
  useEffect(() => {
    const { helper, quit } = createHelperStandIn(system, helperStates(system)[state], location.origin)
    window.mirvox = { platform: system, computerHelper: helper }
    setBridged(true)
    return () => void quit()
  }, [system, state])
  return bridged && <div className={screen === 'ComputerPage' ? 'max-w-160' : undefined}>{SCREENS[screen]}</div>
}
