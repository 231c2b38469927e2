import type { AdminEmployeeRow } from '@/core/api/employees/employees'
import { useTranslate } from '@/core/i18n'
import { isHostedComputer } from '@/core/stores/computers'
import { Badge } from '@/ui/badge'
import { employeeRunState } from './rows'

const STATE_TONES = { running: 'calm', offline: 'amber', revoked: 'red', departed: 'gray' } as const

export function EmployeeStateBadge({ row }: { row: AdminEmployeeRow }) {
  const t = useTranslate()
  const state = employeeRunState(row)
  return (
    <Badge tone={STATE_TONES[state]} dot>
      {t(`adm.state.${state}`)}
    </Badge>
  )
}

export function HostedBadge({ row }: { row: AdminEmployeeRow }) {
  const t = useTranslate()
  return (
    isHostedComputer(row.computer) && (
      <Badge tone="purple" compact>
        {t('computer.platformHosted')}
      </Badge>
    )
  )
}
