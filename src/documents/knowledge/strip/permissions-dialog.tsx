import { useState } from 'react'
import type { Named } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import type { DocumentPermissions } from '@/core/api/knowledge/documents'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { isCompanyManager } from '@/core/rules/company/roles'
import { toggled } from '@/core/rules/lists'
import { FieldGroup } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { useAction } from '@/ui/use-action'
import { SubmitDialog } from '../parts'

interface PermissionsDialogProps {
  documentId: string
  permissions: DocumentPermissions
  onClose(): void
  onDone(text: string): void
}

export function DocumentPermissionsDialog({
  documentId,
  permissions: { setting, knowledge },
  onClose,
  onDone,
}: PermissionsDialogProps) {
  const t = useTranslate()
  const { data: org, error: loadError } = useResource('org', extendedApi.org)
  const { busy, held, error, run } = useAction()
  const [mode, setMode] = useState(setting?.mode ?? null)
  const [userIds, setUserIds] = useState(setting?.userIds ?? [])
  const [departmentIds, setDepartmentIds] = useState(setting?.departmentIds ?? [])
  const modes = [
    [null, t('docPerm.modeDefault'), t(knowledge ? 'docPerm.modeDefaultKnowledge' : 'docPerm.modeDefaultPlain')],
    ['company', t('docPerm.modeCompany'), t('docPerm.modeCompanyHint')],
    ['listed', t('docPerm.modeListed'), t('docPerm.modeListedHint')],
  ] as const

  const save = () =>
    extendedApi.setDocumentPermissions(
      documentId,
      mode === 'listed' ? { mode, userIds, departmentIds } : mode ? { mode } : { mode },
    )

  return (
    <SubmitDialog
      title={t('docPerm.title')}
      width={520}
      submitLabel={t('docPerm.save')}
      busy={busy}
      held={held}
      error={error ?? loadError}
      onSubmit={() => run(save, () => onDone(t('docPerm.saved')))}
      onClose={onClose}
    >
      <div role="radiogroup" aria-label={t('docPerm.title')} className="grid gap-2">
        {modes.map(([value, label, hint]) => (
          <label key={label} className="kv-card kv-option">
            <input type="radio" name="doc-edit-mode" checked={mode === value} onChange={() => setMode(value)} />
            <span>
              <b className="kv-row-title">{label}</b>
              {hint}
            </span>
          </label>
        ))}
      </div>
      {mode === 'listed' && org && (
        <>
          <Ticks
            label={t('docPerm.departments')}
            options={org.departments.filter(({ archivedAt }) => !archivedAt)}
            ticked={departmentIds}
            onChange={setDepartmentIds}
          />
          <Ticks
            label={t('docPerm.people')}
            options={org.members
              .filter(({ role }) => !isCompanyManager(role))
              .map(({ userId, name }) => ({ id: userId, name }))}
            ticked={userIds}
            onChange={setUserIds}
          />
        </>
      )}
      <p className="kv-hint">{t('docPerm.always')}</p>
    </SubmitDialog>
  )
}

function Ticks({
  label,
  options,
  ticked,
  onChange,
}: {
  label: string
  options: Named[]
  ticked: string[]
  onChange(ids: string[]): void
}) {
  return (
    <FieldGroup label={label}>
      <div className="flex flex-wrap gap-x-4 gap-y-1">
        {options.length === 0 && '—'}
        {options.map(({ id, name }) => (
          <Checkbox
            key={id}
            label={name}
            checked={ticked.includes(id)}
            onCheckedChange={() => onChange(toggled(ticked, id))}
          />
        ))}
      </div>
    </FieldGroup>
  )
}
