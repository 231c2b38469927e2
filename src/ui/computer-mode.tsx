// What the first run, the computer's page and the administration all show of how this computer is used.
import { useId } from 'react'
import { getComputerHelper } from '@/core/device/bridge'
import { useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import type { ComputerMode } from '@/core/rules/computers/this-computer'
import { IconBolt, IconCheck, IconGrid, IconMonitor } from './icons'

const COMPUTER_MODE_ICONS = { workspace: IconGrid, runtime: IconMonitor, host: IconBolt }

interface ComputerModeOptionProps {
  group: string
  mode: ComputerMode
  selected: boolean
  onSelect(): void
}

function ComputerModeOption({ group, mode, selected, onSelect }: ComputerModeOptionProps) {
  const t = useTranslate()
  const Icon = selected ? IconCheck : COMPUTER_MODE_ICONS[mode]
  return (
    <label className="kv-card kv-option">
      <input type="radio" name={group} checked={selected} onChange={onSelect} />
      <span className="kv-tile kv-tone-blue">
        <Icon />
      </span>
      <span className="kv-row-main">
        <b className="kv-row-title">{t(`computer.mode.${mode}`)}</b>
        {t(`computer.mode.${mode}Body`)}
      </span>
    </label>
  )
}

interface ComputerModePickerProps {
  modes: readonly ComputerMode[]
  mode: ComputerMode | null
  onChoose(mode: ComputerMode): void
}

export function ComputerModePicker({ modes, mode, onChoose }: ComputerModePickerProps) {
  const t = useTranslate()
  const group = useId()
  return (
    <div role="radiogroup" aria-label={t('computer.mode.current')} className="grid gap-2">
      {modes.map((each) => (
        <ComputerModeOption
          key={each}
          group={group}
          mode={each}
          selected={each === mode}
          onSelect={() => onChoose(each)}
        />
      ))}
    </div>
  )
}

/** A desktop app that can run employees asks whether it should; anything else helps to pair another computer. */
export function ComputerModeSetup({ onChosen }: { onChosen?(): void }) {
  if (!getComputerHelper()) return <Slot whole name="ComputerOnboarding" props={{}} />
  return <Slot whole name="ComputerModeChooser" props={{ onChosen: () => onChosen?.() }} />
}
