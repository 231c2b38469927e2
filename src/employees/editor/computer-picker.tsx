import type { ComputerChoice } from '@/core/api/employees/self-serve'
import { translate, useTranslate } from '@/core/i18n'
import {
  computerDisplayName,
  groupSelfServeComputers,
  selfServeComputerStatusKey,
  selfServeHostHintKey,
  selfServeUnavailableKey,
} from '@/core/rules/computers/computer-choices'
import { dotted } from '@/core/rules/lists'
import { computerNameOrKind } from '@/core/stores/computers'
import { Badge } from '@/ui/badge'
import { Hint, RadioTile } from '../parts'

interface ComputerPickerProps {
  name: string
  computers: readonly ComputerChoice[]
  /** Empty for the automatic choice. */
  value: string
  onChange(computerId: string): void
  auto?: boolean
  withoutCurrent?: boolean
  disabled?: boolean
}

export const choiceName = (choice: ComputerChoice) =>
  computerNameOrKind({ name: computerDisplayName(choice, translate('ssh.computer.sharedBase')), kind: 'local' })

export function ChoiceStatus({ choice }: { choice: ComputerChoice }) {
  const t = useTranslate()
  return (
    <Badge tone={choice.online ? 'green' : 'gray'} dot compact>
      {t(selfServeComputerStatusKey(choice))}
    </Badge>
  )
}

export function ComputerPicker({
  name,
  computers,
  value,
  onChange,
  auto,
  withoutCurrent,
  disabled,
}: ComputerPickerProps) {
  const t = useTranslate()
  const { sharedBases, own } = groupSelfServeComputers(computers, { withoutCurrent })
  const radio = (id: string) => ({ name, checked: value === id, onChoose: () => onChange(id) })

  function tile(choice: ComputerChoice) {
    const why = !choice.selectable && selfServeUnavailableKey(choice.unavailableReason)
    const hostHint = selfServeHostHintKey(choice)
    return (
      <RadioTile
        key={choice.id}
        {...radio(choice.id)}
        disabled={disabled || !choice.selectable}
        title={
          <span className="kv-staff-line">
            {choiceName(choice)}
            <ChoiceStatus choice={choice} />
          </span>
        }
      >
        <span className="kv-hint">
          {dotted(t('ssh.computer.employees', { n: choice.placement.activeEmployeeCount }), why && t(why))}
        </span>
        {hostHint && <span className="kv-hint kv-text-amber">{t(hostHint)}</span>}
      </RadioTile>
    )
  }

  return (
    <div role="radiogroup" aria-label={t('ssh.computer.label')} className="kv-staff-stack">
      {auto && (
        <RadioTile {...radio('')} disabled={disabled} title={t('ssh.computer.auto')}>
          <span className="kv-hint">{t('ssh.computer.autoHint')}</span>
        </RadioTile>
      )}
      {sharedBases.length > 0 && <Hint>{t('ssh.computer.groupShared')}</Hint>}
      {sharedBases.map(tile)}
      {own.length > 0 && <Hint>{t('ssh.computer.groupOwn')}</Hint>}
      {own.map(tile)}
    </div>
  )
}
