import type { Participant } from '@/core/chat/participant'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { MobilePreferenceToggles, showsWorkspaceSection } from '@/core/rules/account/preferences'
import { filterUsableAgents } from '@/core/rules/employees/usable-agents'
import { useSession } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { useConversations } from '@/core/stores/conversations'
import { usePlatformProvisioning } from '@/core/stores/features'
import { useParticipants } from '@/core/stores/participants'
import { useUsableAgentFilter } from '@/core/stores/usable-agents'
import { useWhispers } from '@/core/stores/whispers'
import { Avatar } from '@/ui/avatars/avatar'
import { useMyself } from '@/ui/avatars/use-myself'
import { Badge } from '@/ui/badge'
import { Spinner } from '@/ui/button'
import { IconLogOut } from '@/ui/icons'
import { MountainArt } from '@/ui/mountain-art'
import { useRequest } from '@/ui/use-request'
import { signOut } from '../sign-out'
import { WorkspaceSwitcher } from '../workspace/workspace-switcher'
import { AvatarChangeButton } from './avatar-change-button'
import { CollapsibleSection } from './collapsible-section'
import { CompanySummary } from './company-summary'
import { DeleteAccountSection } from './delete-account-section'
import { DisplayNameEditor } from './display-name-editor'
import { MobileEntriesList } from './mobile-entries'
import { PrivacySection } from './privacy-section'
import { PushSettings } from './push-settings'
import { AppearanceSection, LanguageSection, MeSection, PreferenceSection, Rows, SettingText } from './settings'

const TEAM_SHOWN = 8

export function MobileMePage() {
  const t = useBaseTranslate()
  const product = useTranslate()
  const provisioned = usePlatformProvisioning()
  const showsWorkspace = useSession((session) => showsWorkspaceSection(session.companies, session.activeCompanyId))
  const participants = useParticipants((store) => store.byId)
  const team = filterUsableAgents(Object.values(participants), useUsableAgentFilter())

  return (
    <div className="kv-me-phone">
      <Header teamSize={team.length} />
      <div className="kv-me-sections kv-scroll">
        <MeSection title={product('user.nameLabel')}>
          <DisplayNameEditor variant="mobile" />
        </MeSection>
        <MeSection title={product('avatar.change')}>
          <AvatarChangeButton variant="mobile" />
        </MeSection>
        {showsWorkspace && (
          <MeSection title={t('mobileMe.workspace')}>
            <Rows>
              <WorkspaceSwitcher />
            </Rows>
          </MeSection>
        )}
        <MobileEntriesList />
        <CompanySummary />
        <MeSection title={t('mobileMe.yourTeam')}>
          <Team team={team} />
        </MeSection>
        <MeSection title={product('mobileMe.advanced')}>
          <CollapsibleSection title={t('mobileMe.push')}>
            <PushSettings />
          </CollapsibleSection>
        </MeSection>
        <PreferenceSection title={t('mobileMe.preferences')} toggles={MobilePreferenceToggles} />
        <LanguageSection title={t('mobileMe.language')} />
        <AppearanceSection title={t('mobileMe.appearance')} />
        <Rows>
          <SignOutRow />
          {!provisioned && <DeleteAccountSection />}
        </Rows>
        {provisioned && <PrivacySection />}
      </div>
    </div>
  )
}

function Header({ teamSize }: { teamSize: number }) {
  const t = useBaseTranslate()
  const me = useMyself()
  const email = useSession((session) => session.user?.email)
  const company = useSession(({ companies, activeCompanyId }) => companies.find(({ id }) => id === activeCompanyId))
  const counts = [
    ['mobileMe.agentCount', teamSize],
    ['mobileMe.roomCount', useConversations(({ list }) => list.length)],
    ['mobileMe.peekCount', useWhispers(({ list }) => list.length)],
  ] as const
  const parts = counts.flatMap(([key, count]) => (count > 0 ? t(key, { count }) : [])).join(' · ')

  return (
    <header className="kv-me-head">
      <MountainArt fadeFrom={0} />
      <Avatar p={me} size={92} showStatus={false} />
      <h1 className="kv-cut">{me.name}</h1>
      <p className="kv-cut kv-secondary">{email || t('mobileMe.defaultRole')}</p>
      <p className="kv-row-meta">{parts ? t('mobileMe.steward', { parts }) : t('mobileMe.quietSteward')}</p>
      {company && (
        <Badge tone="gray" dot className="kv-badge-calm">
          <span className="kv-cut">{company.name}</span>
        </Badge>
      )}
    </header>
  )
}

function Team({ team }: { team: Participant[] }) {
  const t = useTranslate()
  const base = useBaseTranslate()
  if (team.length === 0) return <p className="kv-empty kv-me-nobody">{base('mobileMe.quietWorkspace')}</p>
  return (
    <div className="kv-card grid grid-cols-2 p-1.5">
      {team.slice(0, TEAM_SHOWN).map((employee) => (
        <button
          key={employee.id}
          type="button"
          className="kv-row"
          onClick={() => useApp.getState().openAgentInfo(employee.id)}
        >
          <Avatar p={employee} size={36} />
          <span className="kv-row-main">
            <span className="kv-row-title kv-cut">{employee.name}</span>
            <span className="kv-row-meta kv-cut">{employee.role || t('identity.agent')}</span>
          </span>
        </button>
      ))}
    </div>
  )
}

function SignOutRow() {
  const t = useBaseTranslate()
  const { busy: leaving, run } = useRequest()
  return (
    <button type="button" className="kv-setting" disabled={leaving} onClick={() => run(signOut)}>
      <SettingText label={t('common.signOut')} hint={t('mobileMe.signOutSub')} />
      {leaving ? <Spinner /> : <IconLogOut />}
    </button>
  )
}
