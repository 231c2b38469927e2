import { useTranslate } from '@/core/i18n'
import { isCompanyManager } from '@/core/rules/company/roles'
import { Card, CardHead } from '@/ui/card'
import { IconCheck, IconShieldCheck, IconTrophy, IconUser } from '@/ui/icons'
import { DataTable } from '@/ui/table/data-table'

export const RolePolicies = {
  member: { tone: 'blue', Icon: IconUser },
  admin: { tone: 'purple', Icon: IconShieldCheck },
  owner: { tone: 'amber', Icon: IconTrophy },
} as const

const ROLES = ['member', 'admin', 'owner'] as const

/** Only describes what the server enforces. */
const RoleCapabilities = [
  { name: 'chat', forEveryone: true },
  { name: 'assign', forEveryone: true },
  { name: 'projects', forEveryone: true },
  { name: 'manageProjects', forEveryone: false },
  { name: 'manageStaff', forEveryone: false },
  { name: 'computers', forEveryone: false },
  { name: 'config', forEveryone: false },
  { name: 'usage', forEveryone: false },
  { name: 'members', forEveryone: false },
] as const

type Capability = (typeof RoleCapabilities)[number]

export function RolesCard() {
  const t = useTranslate()
  const columns = ROLES.map((role) => ({
    key: role,
    head: t(`adm.policy.${role}`),
    cell: ({ forEveryone }: Capability) =>
      forEveryone || isCompanyManager(role) ? (
        <span role="img" aria-label="✓" className="kv-text-green flex">
          <IconCheck />
        </span>
      ) : null,
  }))
  return (
    <Card className="kv-admin-stack">
      <CardHead title={t('adm.policy.title')} />
      <ul className="kv-roles">
        {ROLES.map((role) => {
          const { tone, Icon } = RolePolicies[role]
          return (
            <li key={role}>
              <span className={`kv-tile kv-tone-${tone}`}>
                <Icon />
              </span>
              <span className="kv-row-main">
                <b className="kv-row-title">{t(`adm.policy.${role}`)}</b>
                <span className="kv-row-meta">{t(`adm.policy.${role}Sub`)}</span>
              </span>
            </li>
          )
        })}
      </ul>
      <DataTable<Capability, string>
        label={t('adm.policy.title')}
        columns={[{ key: 'capability', cell: ({ name }) => t(`adm.cap.${name}`) }, ...columns]}
        rows={RoleCapabilities}
        rowKey={({ name }) => name}
        empty=""
      />
      <p className="kv-hint">{t('adm.policy.note')}</p>
    </Card>
  )
}
