import { useBaseTranslate } from '@/core/i18n'
import { FieldError } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'

interface NameFieldProps {
  name: string
  error: string | null
  onChange(name: string): void
}

/** The name of a new workspace, and why it was refused. */
export function WorkspaceNameField({ name, error, onChange }: NameFieldProps) {
  const label = useBaseTranslate()('company.workspaceNamePh')
  return (
    <>
      <Input
        autoFocus
        aria-label={label}
        placeholder={label}
        value={name}
        onChange={(event) => onChange(event.target.value)}
      />
      {error && <FieldError>{error}</FieldError>}
    </>
  )
}
