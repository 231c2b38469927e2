import { useState } from 'react'
import type { Department, DepartmentInput } from '@/core/api/company/org'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { COST_CENTER_MAX, flattenDepartmentTree, ORG_NAME_MAX } from '@/core/rules/company/organisation'
import { trimmedOrNull } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { TextField } from '@/ui/console/fields'
import { FormField } from '@/ui/forms/form-field'
import { useRecordForm } from '@/ui/forms/use-record-form'
import { IconCluster, IconPlus } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { askConfirmation } from '@/ui/layers/prompts'
import { EmptyState } from '@/ui/states'
import { departmentsMissingHead } from './departments'
import { ArchivedList, DepartmentSelect, OptionalSelect, type OrgCardProps, OrgForm, RowAction } from './parts'

const INDENT_PX = 20

export function DepartmentsCard(props: OrgCardProps) {
  const t = useTranslate()
  const { snapshot, busy, run, readOnly } = props
  // Without `editedId`, the form is for a new department.
  const [form, setForm] = useState<{ editedId?: string; parentId?: string } | null>(null)
  const tree = flattenDepartmentTree(snapshot.departments)
  const headless = departmentsMissingHead(snapshot.departments)
  const close = () => setForm(null)

  async function archive({ id, name }: Department) {
    if (await askConfirmation({ message: t('org.dept.archiveConfirm', { name }), confirmLabel: t('org.archive') }))
      await run(() => extendedApi.archiveDepartment(id, true), t('org.archived'))
  }

  function facts({ headUserId, memberCount, employeeCount }: Department) {
    const counts = t('org.dept.counts', { members: memberCount, employees: employeeCount })
    const head = snapshot.members.find(({ userId }) => userId === headUserId)?.name ?? headUserId
    return head ? `${t('org.dept.head')}：${head} · ${counts}` : counts
  }

  const add = !readOnly && (
    <Button size="small" icon={<IconPlus />} disabled={busy} onClick={() => setForm({})}>
      {t('org.dept.new')}
    </Button>
  )

  return (
    <Card className="kv-admin-stack" aria-label={t('org.departments')}>
      <CardHead icon={<IconCluster />} title={t('org.departments')} extra={add} />
      {form && !form.editedId && (
        <DepartmentForm key={form.parentId} {...props} parentId={form.parentId} onClose={close} />
      )}
      {tree.length === 0 && <EmptyState>{t('org.dept.empty')}</EmptyState>}
      <ul>
        {tree.map((department) => (
          <li key={department.id} style={{ marginLeft: department.depth * INDENT_PX }}>
            <div className="kv-admin-row">
              <div className="kv-row-main">
                <div className="kv-actions">
                  <b className="kv-row-title">{department.name}</b>
                  {department.costCenterCode && (
                    <Badge tone="gray" compact>{`${t('org.dept.costCenter')} ${department.costCenterCode}`}</Badge>
                  )}
                  {headless.has(department.id) && (
                    <Badge tone="amber" compact title={t('org.dept.noHeadHint')}>
                      {t('org.dept.noHead')}
                    </Badge>
                  )}
                </div>
                <span className="kv-row-meta">{facts(department)}</span>
              </div>
              {!readOnly && (
                <div className="flex">
                  <RowAction
                    label={t('org.dept.addChild')}
                    busy={busy}
                    onClick={() => setForm({ parentId: department.id })}
                  />
                  <RowAction label={t('org.edit')} busy={busy} onClick={() => setForm({ editedId: department.id })} />
                  <RowAction label={t('org.archive')} busy={busy} onClick={() => archive(department)} />
                </div>
              )}
            </div>
            {form?.editedId === department.id && <DepartmentForm {...props} department={department} onClose={close} />}
          </li>
        ))}
      </ul>
      {headless.size > 0 && <InfoNote>{t('org.dept.noHeadHint')}</InfoNote>}
      {!readOnly && (
        <ArchivedList
          entries={snapshot.departments.filter(({ archivedAt }) => archivedAt)}
          busy={busy}
          onRestore={(id) => run(() => extendedApi.archiveDepartment(id, false), t('org.restored'))}
        />
      )}
    </Card>
  )
}

interface DepartmentFormProps extends OrgCardProps {
  department?: Department
  parentId?: string
  onClose(): void
}

const fieldsOf = (department: Partial<Department>): DepartmentInput => ({
  name: department.name ?? '',
  parentId: department.parentId ?? null,
  headUserId: department.headUserId ?? null,
  costCenterCode: department.costCenterCode ?? null,
})

function DepartmentForm({ snapshot, busy, run, department, parentId, onClose }: DepartmentFormProps) {
  const t = useTranslate()
  const { values, change, over } = useRecordForm(department ?? { parentId }, fieldsOf)

  async function save() {
    const newest = department && (await extendedApi.org()).departments.find(({ id }) => id === department.id)
    const merged = over(newest)
    const input = { ...merged, name: merged.name.trim(), costCenterCode: trimmedOrNull(merged.costCenterCode) }
    return department ? extendedApi.updateDepartment(department.id, input) : extendedApi.createDepartment(input)
  }

  return (
    <OrgForm
      label={department?.name ?? t('org.dept.new')}
      busy={busy}
      run={run}
      isComplete={values.name.trim() !== ''}
      onSave={save}
      onClose={onClose}
    >
      <TextField
        label={t('org.dept.name')}
        required
        autoFocus
        maxLength={ORG_NAME_MAX}
        readOnly={busy}
        value={values.name}
        onChange={(name) => change({ name })}
      />
      <FormField label={t('org.dept.parent')}>
        <DepartmentSelect
          snapshot={snapshot}
          excludedId={department?.id}
          noneLabel={t('org.dept.root')}
          disabled={busy}
          value={values.parentId}
          onChange={(parentId) => change({ parentId })}
        />
      </FormField>
      <FormField label={t('org.dept.head')}>
        <OptionalSelect
          options={snapshot.members.map((member) => ({ value: member.userId, label: member.name }))}
          noneLabel={t('org.none')}
          disabled={busy}
          value={values.headUserId}
          onChange={(headUserId) => change({ headUserId })}
        />
      </FormField>
      <TextField
        label={t('org.dept.costCenter')}
        maxLength={COST_CENTER_MAX}
        placeholder={t('org.dept.costCenterHint')}
        readOnly={busy}
        value={values.costCenterCode ?? ''}
        onChange={(code) => change({ costCenterCode: code || null })}
      />
    </OrgForm>
  )
}
