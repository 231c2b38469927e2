// Where each person and each digital employee belongs. A choice is saved at once.
import type { OrgEmployee, OrgMember } from '@/core/api/company/org'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { Card, CardHead } from '@/ui/card'
import { IconRobot, IconUsers } from '@/ui/icons'
import { type Column, DataTable } from '@/ui/table/data-table'
import { departmentNameOf } from './departments'
import { DepartmentSelect, OptionalSelect, type OrgCardProps } from './parts'

interface DepartmentCellProps extends OrgCardProps {
  of: OrgMember | OrgEmployee
  noneLabel: string
  save(departmentId: string | null): Promise<unknown>
}

function DepartmentCell({ snapshot, busy, run, readOnly, of, noneLabel, save }: DepartmentCellProps) {
  const t = useTranslate()
  if (readOnly) return <span className="kv-wrap">{departmentNameOf(snapshot, of.departmentId) ?? noneLabel}</span>
  return (
    <DepartmentSelect
      snapshot={snapshot}
      cellLabel={`${t('org.col.department')}: ${of.name}`}
      noneLabel={noneLabel}
      disabled={busy}
      value={of.departmentId}
      onChange={(departmentId) => run(() => save(departmentId))}
    />
  )
}

const nameCell = (name: string, below: string | null) => (
  <>
    <b className="kv-cut block">{name}</b>
    {below && <small className="kv-cut">{below}</small>}
  </>
)

export function MemberDepartmentsCard(props: OrgCardProps) {
  const t = useTranslate()
  const columns: Column<OrgMember>[] = [
    { key: 'name', head: t('org.col.name'), cell: ({ name, email }) => nameCell(name, email) },
    { key: 'role', head: t('org.col.role'), cell: ({ role }) => t(`adm.policy.${role}`) },
    {
      key: 'department',
      head: t('org.col.department'),
      cell: (member) => (
        <DepartmentCell
          {...props}
          of={member}
          noneLabel={t('org.none')}
          save={(id) => extendedApi.setMemberDepartment(member.userId, id)}
        />
      ),
    },
  ]
  return (
    <Card className="kv-admin-stack">
      <CardHead icon={<IconUsers />} title={t('org.members')} />
      <p className="kv-hint">{t('org.members.hint')}</p>
      <DataTable
        label={t('org.members')}
        columns={columns}
        rows={props.snapshot.members}
        rowKey={({ userId }) => userId}
        empty={t('org.members.empty')}
      />
    </Card>
  )
}

export function EmployeeOrgCard(props: OrgCardProps) {
  const t = useTranslate()
  const columns: Column<OrgEmployee>[] = [
    { key: 'name', head: t('org.col.name'), cell: ({ name, role }) => nameCell(name, role) },
    {
      key: 'department',
      head: t('org.col.department'),
      cell: (employee) => (
        <DepartmentCell
          {...props}
          of={employee}
          noneLabel={t('org.employees.anyone')}
          save={(departmentId) => extendedApi.setEmployeeOrg(employee.id, { departmentId })}
        />
      ),
    },
    {
      key: 'position',
      head: t('org.col.position'),
      cell: (employee) => <PositionCell {...props} employee={employee} />,
    },
  ]
  return (
    <Card className="kv-admin-stack">
      <CardHead icon={<IconRobot />} title={t('org.employees')} />
      <p className="kv-hint">{t('org.employees.hint')}</p>
      <DataTable
        label={t('org.employees')}
        columns={columns}
        rows={props.snapshot.employees}
        rowKey={({ id }) => id}
        empty={t('org.employees.empty')}
      />
    </Card>
  )
}

function PositionCell({ snapshot, busy, run, readOnly, employee }: OrgCardProps & { employee: OrgEmployee }) {
  const t = useTranslate()
  const { id, positionCode: code } = employee
  const held = snapshot.positions.find((position) => position.code === code)
  const active = held?.archivedAt ? undefined : held
  const options = [
    ...(code && !active ? [{ value: code, label: code }] : []),
    ...snapshot.positions.flatMap((position) =>
      position.archivedAt ? [] : { value: position.code, label: position.name },
    ),
  ]
  return (
    <>
      {readOnly ? (
        <span className="kv-wrap">{held?.name ?? code ?? t('org.none')}</span>
      ) : (
        <OptionalSelect
          cellLabel={`${t('org.col.position')}: ${employee.name}`}
          noneLabel={t('org.none')}
          options={options}
          disabled={busy}
          value={code}
          onChange={(positionCode) => run(() => extendedApi.setEmployeeOrg(id, { positionCode }))}
        />
      )}
      {active?.blueprintId && active.blueprintId !== employee.blueprintId && (
        <p className="kv-org-mismatch">
          {t('org.employees.templateMismatch', { template: active.blueprintName ?? active.blueprintId })}
        </p>
      )}
    </>
  )
}
