import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { IconRobot } from '@/ui/icons'
import { LoadFailed } from '@/ui/states'

interface HostStaffProps {
  computerId: string | null
  /** None for whoever may not read the list. */
  companyId?: string
}

export function HostStaffList({ computerId, companyId }: HostStaffProps) {
  const t = useTranslate()
  const { data, error, reload } = useResource(
    companyId ? `host-console-employees:${companyId}` : null,
    () => extendedApi.employeesOfCompany(companyId ?? ''),
    { refreshOn: ['computers.status'] },
  )
  if (!companyId) return <p className="kv-hint">{t('host.staffAskAdmin')}</p>
  if (!data)
    return error ? <LoadFailed error={error} onRetry={reload} /> : <p className="kv-hint">{t('common.loading')}</p>

  const staff = data.rows.filter(({ computer, departedAt }) => computer?.id === computerId && !departedAt)
  if (staff.length === 0) return <p className="kv-hint">{t('host.staffNone')}</p>
  return (
    <ul className="kv-setup-staff">
      {staff.map(({ person }) => (
        <li key={person.id}>
          <IconRobot />
          {person.name}
        </li>
      ))}
    </ul>
  )
}
