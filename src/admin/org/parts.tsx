// What the four cards of the organisation share.
import type { ReactNode } from 'react'
import type { OrgSnapshot } from '@/core/api/company/org'
import { useTranslate } from '@/core/i18n'
import { departmentChoicesExcluding } from '@/core/rules/company/organisation'
import { Button } from '@/ui/button'
import { Select } from '@/ui/forms/select'
import { submitting } from '@/ui/forms/submitting'
import { useReturnFocus } from '@/ui/layers/focus'
import { Fold } from '@/ui/page/fold'

export interface OrgCardProps {
  snapshot: OrgSnapshot
  /** One write at a time, for the whole tab. */
  busy: boolean
  /** Resolves to whether the write went through. */
  run(action: () => Promise<unknown>, successText?: string): Promise<boolean>
  readOnly: boolean
}

interface OptionalSelectProps {
  value: string | null
  /** What choosing none reads. */
  noneLabel: string
  options: readonly { value: string; label: string }[]
  onChange(value: string | null): void
  disabled?: boolean
  /** Names it in a table's cell, where it is also smaller. */
  cellLabel?: string
}

export function OptionalSelect({ value, noneLabel, options, onChange, disabled, cellLabel }: OptionalSelectProps) {
  return (
    <Select
      value={value ?? ''}
      options={[{ value: '', label: noneLabel }, ...options]}
      onValueChange={(next) => next !== (value ?? '') && onChange(next || null)}
      disabled={disabled}
      {...(cellLabel && { ariaLabel: cellLabel, inputSize: 'sm', className: 'kv-org-cell' })}
    />
  )
}

type DepartmentSelectProps = Omit<OptionalSelectProps, 'options'> & { snapshot: OrgSnapshot; excludedId?: string }

export function DepartmentSelect({ snapshot, excludedId, ...select }: DepartmentSelectProps) {
  const options = departmentChoicesExcluding(snapshot.departments, excludedId).map(({ id, name, depth }) => ({
    value: id,
    label: '\u3000'.repeat(depth) + name,
  }))
  return <OptionalSelect {...select} options={options} />
}

interface OrgFormProps extends Pick<OrgCardProps, 'busy' | 'run'> {
  label: string
  hint?: string
  isComplete: boolean
  onSave(): Promise<unknown>
  onClose(): void
  children: ReactNode
}

export function OrgForm({ label, hint, busy, run, isComplete, onSave, onClose, children }: OrgFormProps) {
  const t = useTranslate()
  useReturnFocus()
  const submit = async () => (await run(onSave)) && onClose()
  return (
    <form className="kv-org-form" aria-label={label} onSubmit={submitting(submit)}>
      {hint && <p className="kv-hint">{hint}</p>}
      {children}
      <div className="kv-actions">
        <Button type="submit" size="small" variant="primary" busy={busy} disabled={!isComplete}>
          {t('org.save')}
        </Button>
        <Button size="small" disabled={busy} onClick={onClose}>
          {t('org.cancel')}
        </Button>
      </div>
    </form>
  )
}

export function RowAction({ label, busy, onClick }: { label: string; busy: boolean; onClick(): void }) {
  return (
    <Button size="small" variant="ghost" disabled={busy} onClick={onClick}>
      {label}
    </Button>
  )
}

interface ArchivedListProps {
  entries: { id: string; name: string }[]
  busy: boolean
  onRestore(id: string): void
}

export function ArchivedList({ entries, busy, onRestore }: ArchivedListProps) {
  const t = useTranslate()
  if (entries.length === 0) return null
  return (
    <Fold summary={t('org.archivedList', { n: entries.length })}>
      <ul>
        {entries.map(({ id, name }) => (
          <li key={id} className="kv-admin-row">
            <span className="kv-row-main">{name}</span>
            <RowAction label={t('org.restore')} busy={busy} onClick={() => onRestore(id)} />
          </li>
        ))}
      </ul>
    </Fold>
  )
}
