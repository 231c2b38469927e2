import { useTranslate } from '@/core/i18n'
import { MIN_JOB_DESCRIPTION_CHARS, type SelfServeHireValues } from '@/core/rules/employees/hiring'
import { FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'

export const isJobComplete = ({ name, systemPrompt }: SelfServeHireValues) =>
  Boolean(name.trim()) && systemPrompt.trim().length >= MIN_JOB_DESCRIPTION_CHARS

interface JobFieldsProps {
  values: SelfServeHireValues
  onChange(values: SelfServeHireValues): void
  withRole?: boolean
  maxDescription: number
}

export function JobFields({ values, onChange, withRole, maxDescription }: JobFieldsProps) {
  const t = useTranslate()
  const text = (field: 'name' | 'role' | 'systemPrompt') => ({
    value: values[field],
    onChange: (event: { target: { value: string } }) => onChange({ ...values, [field]: event.target.value }),
  })
  return (
    <>
      <FormField label={t('ssh.name')}>
        <Input data-autofocus maxLength={60} placeholder={t('ssh.namePlaceholder')} {...text('name')} />
      </FormField>
      {withRole && (
        <FormField label={t('ssh.role')}>
          <Input maxLength={60} placeholder={t('ssh.rolePlaceholder')} {...text('role')} />
        </FormField>
      )}
      <FormField label={t('ssh.description')} hint={t('ssh.descriptionHint', { n: MIN_JOB_DESCRIPTION_CHARS })}>
        <TextArea
          rows={5}
          maxLength={maxDescription}
          placeholder={t('ssh.descriptionPlaceholder')}
          {...text('systemPrompt')}
        />
      </FormField>
    </>
  )
}
