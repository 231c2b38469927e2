import type { Named } from '@/core/api/common'
import { Select } from '@/ui/forms/select'

interface NameSelectProps {
  /** Also what it reads while nobody is chosen. */
  label: string
  choices: readonly Named[]
  chosen: Named | undefined
  onChoose(id: string): void
}

export function NameSelect({ label, choices, chosen, onChoose }: NameSelectProps) {
  return (
    <Select
      inputSize="sm"
      className="kv-admin-select"
      ariaLabel={label}
      value={chosen?.id ?? ''}
      options={[{ value: '', label }, ...choices.map(({ id, name }) => ({ value: id, label: name || id }))]}
      onValueChange={onChoose}
    />
  )
}
