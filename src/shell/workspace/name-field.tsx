import { useBaseTranslate } from '@/core/i18n'
import { ORG_NAME_MAX } from '@/core/rules/company/organisation'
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
        maxLength={ORG_NAME_MAX}
        value={name}
        onChange={(event) => onChange(event.target.value)}
      />
      {error && <FieldError>{error}</FieldError>}
    </>
  )
}
