import type { Named } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import type { DocumentPermissions } from '@/core/api/knowledge/documents'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { isCompanyManager } from '@/core/rules/company/roles'
import { toggled } from '@/core/rules/lists'
import { FieldGroup } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { useRecordForm } from '@/ui/forms/use-record-form'
import { SubmitDialog } from '../parts'

interface PermissionsDialogProps {
  documentId: string
  permissions: DocumentPermissions
  onClose(): void
  onDone(text: string): void
}

const choiceOf = ({ setting }: DocumentPermissions) => ({
  mode: setting?.mode ?? null,
  userIds: setting?.userIds ?? [],
  departmentIds: setting?.departmentIds ?? [],
})

export function DocumentPermissionsDialog({ documentId, permissions, onClose, onDone }: PermissionsDialogProps) {
  const t = useTranslate()
  const { knowledge } = permissions
  const { data: org, error: loadError } = useResource('org', extendedApi.org)
  const { values, change, over } = useRecordForm(permissions, choiceOf)
  const modes = [
    [null, t('docPerm.modeDefault'), t(knowledge ? 'docPerm.modeDefaultKnowledge' : 'docPerm.modeDefaultPlain')],
    ['company', t('docPerm.modeCompany'), t('docPerm.modeCompanyHint')],
    ['listed', t('docPerm.modeListed'), t('docPerm.modeListedHint')],
  ] as const

  async function save() {
    const { mode, ...editors } = over(await extendedApi.documentPermissions(documentId))
    await extendedApi.setDocumentPermissions(documentId, mode === 'listed' ? { mode, ...editors } : { mode })
  }

  return (
    <SubmitDialog
      title={t('docPerm.title')}
      width={520}
      submitLabel={t('docPerm.save')}
      loadError={loadError}
      onSubmit={save}
      onDone={() => onDone(t('docPerm.saved'))}
      onClose={onClose}
    >
      <div role="radiogroup" aria-label={t('docPerm.title')} className="grid gap-2">
        {modes.map(([value, label, hint]) => (
          <label key={label} className="kv-card kv-option">
            <input
              type="radio"
              name="doc-edit-mode"
              checked={values.mode === value}
              onChange={() => change({ mode: value })}
            />
            <span>
              <b className="kv-row-title">{label}</b>
              {hint}
            </span>
          </label>
        ))}
      </div>
      {values.mode === 'listed' && org && (
        <>
          <Ticks
            label={t('docPerm.departments')}
            options={org.departments.filter(({ archivedAt }) => !archivedAt)}
            ticked={values.departmentIds}
            onChange={(departmentIds) => change({ departmentIds })}
          />
          <Ticks
            label={t('docPerm.people')}
            options={org.members
              .filter(({ role }) => !isCompanyManager(role))
              .map(({ userId, name }) => ({ id: userId, name }))}
            ticked={values.userIds}
            onChange={(userIds) => change({ userIds })}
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
