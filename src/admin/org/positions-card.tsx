import { useState } from 'react'
import type { Position } from '@/core/api/company/org'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { normalizePositionInput, ORG_NAME_MAX, POSITION_CODE_PATTERN } from '@/core/rules/company/organisation'
import { rememberContext } from '@/core/session/session'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { TextField } from '@/ui/console/fields'
import { FormField } from '@/ui/forms/form-field'
import { useRecordForm } from '@/ui/forms/use-record-form'
import { IconBriefcase, IconPlus } from '@/ui/icons'
import { askConfirmation } from '@/ui/layers/prompts'
import { EmptyState } from '@/ui/states'
import { ArchivedList, OptionalSelect, type OrgCardProps, OrgForm, RowAction } from './parts'

export function PositionsCard(props: OrgCardProps) {
  const t = useTranslate()
  const { snapshot, busy, run, readOnly } = props
  // Without `editedCode`, the form is for a new position.
  const [form, setForm] = useState<{ editedCode?: string } | null>(null)
  const active = snapshot.positions.filter(({ archivedAt }) => !archivedAt)
  const close = () => setForm(null)

  async function archive({ code, name }: Position) {
    if (await askConfirmation({ message: t('org.pos.archiveConfirm', { name }), confirmLabel: t('org.archive') }))
      await run(() => extendedApi.archivePosition(code, true), t('org.archived'))
  }

  const add = !readOnly && (
    <Button size="small" icon={<IconPlus />} disabled={busy} onClick={() => setForm({})}>
      {t('org.pos.new')}
    </Button>
  )

  return (
    <Card className="kv-admin-stack" aria-label={t('org.positions')}>
      <CardHead icon={<IconBriefcase />} title={t('org.positions')} extra={add} />
      <p className="kv-hint">{t('org.pos.hint')}</p>
      {form && !form.editedCode && <PositionForm {...props} onClose={close} />}
      {active.length === 0 && <EmptyState>{t('org.pos.empty')}</EmptyState>}
      <ul>
        {active.map((position) => (
          <li key={position.code}>
            <div className="kv-admin-row">
              <div className="kv-row-main">
                <div className="kv-actions">
                  <b className="kv-row-title">{position.name}</b>
                  <TemplateBadge position={position} />
                </div>
                <span className="kv-row-meta">
                  <code>{position.code}</code> · {t('org.pos.counts', { employees: position.employeeCount })}
                </span>
              </div>
              {!readOnly && (
                <div className="flex">
                  <RowAction label={t('org.edit')} busy={busy} onClick={() => setForm({ editedCode: position.code })} />
                  <RowAction label={t('org.archive')} busy={busy} onClick={() => archive(position)} />
                </div>
              )}
            </div>
            {form?.editedCode === position.code && <PositionForm {...props} position={position} onClose={close} />}
          </li>
        ))}
      </ul>
      {!readOnly && (
        <ArchivedList
          entries={snapshot.positions.flatMap(({ code, name, archivedAt }) => (archivedAt ? { id: code, name } : []))}
          busy={busy}
          onRestore={(code) => run(() => extendedApi.archivePosition(code, false), t('org.restored'))}
        />
      )}
    </Card>
  )
}

function TemplateBadge({ position: { blueprintId, blueprintName, blueprintGranted } }: { position: Position }) {
  const t = useTranslate()
  if (!blueprintId) return null
  const label = `${t('org.pos.template')}：${blueprintName ?? blueprintId}`
  return blueprintGranted ? (
    <Badge tone="blue" compact>
      {label}
    </Badge>
  ) : (
    <Badge tone="amber" compact title={t('org.pos.revoked')}>
      {`${label} · ${t('org.pos.revokedShort')}`}
    </Badge>
  )
}

const fieldsOf = (position?: Position) => ({
  code: position?.code ?? '',
  name: position?.name ?? '',
  blueprintId: position?.blueprintId ?? null,
})

function PositionForm({
  snapshot,
  busy,
  run,
  position,
  onClose,
}: OrgCardProps & { position?: Position; onClose(): void }) {
  const t = useTranslate()
  const { values, change, over } = useRecordForm(position, fieldsOf)
  const templates = snapshot.blueprints.map((blueprint) => ({ value: blueprint.id, label: blueprint.name }))
  if (position?.blueprintId && !templates.some(({ value }) => value === position.blueprintId))
    templates.push({ value: position.blueprintId, label: position.blueprintName ?? position.blueprintId })

  async function save() {
    const isSameContext = rememberContext()
    const newest = position && (await extendedApi.org()).positions.find(({ code }) => code === position.code)
    // The company that was changed to meanwhile may have a position with the same code.
    if (!isSameContext()) return
    const { code, ...rest } = normalizePositionInput(over(newest))
    return position ? extendedApi.updatePosition(code, rest) : extendedApi.createPosition({ code, ...rest })
  }

  return (
    <OrgForm
      label={position?.name ?? t('org.pos.new')}
      hint={t('org.pos.formHint')}
      busy={busy}
      run={run}
      isComplete={values.code.trim() !== '' && values.name.trim() !== ''}
      onSave={save}
      onClose={onClose}
    >
      <TextField
        label={t('org.pos.code')}
        required
        autoFocus={!position}
        pattern={POSITION_CODE_PATTERN}
        placeholder="researcher"
        title={t('org.pos.codeHint')}
        spellCheck={false}
        disabled={Boolean(position)}
        readOnly={busy}
        value={values.code}
        onChange={(code) => change({ code })}
      />
      <TextField
        label={t('org.pos.name')}
        required
        autoFocus={Boolean(position)}
        maxLength={ORG_NAME_MAX}
        readOnly={busy}
        value={values.name}
        onChange={(name) => change({ name })}
      />
      <FormField label={t('org.pos.template')}>
        <OptionalSelect
          options={templates}
          noneLabel={t('org.none')}
          disabled={busy}
          value={values.blueprintId}
          onChange={(blueprintId) => change({ blueprintId })}
        />
      </FormField>
    </OrgForm>
  )
}
