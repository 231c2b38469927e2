import { useState } from 'react'
import type { Named } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import type { DocumentPermissions } from '@/core/api/knowledge/documents'
import { overNewest } from '@/core/collections'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { isCompanyManager } from '@/core/rules/company/roles'
import { toggled } from '@/core/rules/lists'
import { FieldGroup } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { useRequest } from '@/ui/use-request'
import { SubmitDialog } from '../parts'

interface PermissionsDialogProps {
  documentId: string
  permissions: DocumentPermissions
  onClose(): void
  onDone(text: string): void
}

const choiceOf = (setting: DocumentPermissions['setting']) => ({
  mode: setting?.mode ?? null,
  userIds: setting?.userIds ?? [],
  departmentIds: setting?.departmentIds ?? [],
})

export function DocumentPermissionsDialog({
  documentId,
  permissions: { setting, knowledge },
  onClose,
  onDone,
}: PermissionsDialogProps) {
  const t = useTranslate()
  const { data: org, error: loadError } = useResource('org', extendedApi.org)
  const { busy, held, error, run } = useRequest()
  const [opened] = useState(() => choiceOf(setting))
  const [chosen, setChosen] = useState(opened)
  const { mode, userIds, departmentIds } = chosen
  const modes = [
    [null, t('docPerm.modeDefault'), t(knowledge ? 'docPerm.modeDefaultKnowledge' : 'docPerm.modeDefaultPlain')],
    ['company', t('docPerm.modeCompany'), t('docPerm.modeCompanyHint')],
    ['listed', t('docPerm.modeListed'), t('docPerm.modeListedHint')],
  ] as const

  async function save() {
    const { setting } = await extendedApi.documentPermissions(documentId)
    const { mode, ...editors } = overNewest(opened, chosen, choiceOf(setting))
    await extendedApi.setDocumentPermissions(documentId, mode === 'listed' ? { mode, ...editors } : { mode })
  }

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
            <input
              type="radio"
              name="doc-edit-mode"
              checked={mode === value}
              onChange={() => setChosen({ ...chosen, mode: value })}
            />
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
            onChange={(departmentIds) => setChosen({ ...chosen, departmentIds })}
          />
          <Ticks
            label={t('docPerm.people')}
            options={org.members
              .filter(({ role }) => !isCompanyManager(role))
              .map(({ userId, name }) => ({ id: userId, name }))}
            ticked={userIds}
            onChange={(userIds) => setChosen({ ...chosen, userIds })}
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
