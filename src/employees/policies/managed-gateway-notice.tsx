import type { EmployeeAdministration } from '@/core/api/employees/employees'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { computerNameOrKind } from '@/core/stores/computers'
import { PersonMiniAvatar } from '@/ui/avatars/person-avatar'
import { Badge } from '@/ui/badge'
import { Card } from '@/ui/card'
import { Skeleton } from '@/ui/states'
import { Hint, Section } from '../parts'

type Gateway = NonNullable<EmployeeAdministration['managedGateway']>

export const GATEWAY_TONES = { ok: 'green', pending: 'amber', flagOff: 'gray' } as const

export const gatewayState = ({ flagEnabled, tokenIssued }: Gateway) =>
  flagEnabled ? (tokenIssued ? 'ok' : 'pending') : 'flagOff'

export function ManagedGatewayNotice() {
  const t = useTranslate()
  const { data, error } = useResource('managed-notice', extendedApi.adminEmployees, {
    refreshOn: ['computers.status', 'participants.added', 'participants.roster_changed'],
  })
  const rows = data?.rows.flatMap(({ managedGateway, ...row }) =>
    managedGateway && !row.departedAt ? ({ ...row, state: gatewayState(managedGateway) } as const) : [],
  )
  if (!data && !error) {
    return (
      <Card>
        <Skeleton rows={2} />
      </Card>
    )
  }
  if (!rows?.length) return null
  return (
    <Section title={t('adm.runtime.managedTitle')}>
      <Hint>{t('adm.runtime.managedBody')}</Hint>
      {rows.map(({ person, computer, state }) => (
        <div key={person.id} className="flex items-center gap-2">
          <PersonMiniAvatar person={person} size={24} />
          <span className="kv-cut flex-1">
            {person.name} {computer && <span className="kv-hint">· {computerNameOrKind(computer)}</span>}
          </span>
          <Badge tone={GATEWAY_TONES[state]}>{t(`adm.runtime.${state}`)}</Badge>
        </div>
      ))}
    </Section>
  )
}
