import { useEffect, useState } from 'react'
import type { AgentOverview } from '@/core/api/employees/employees'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { openDirectChat } from '@/core/navigation/openers'
import { preloadSlot, Slot } from '@/core/registry'
import { useResource } from '@/core/resource'
import { useIsManager, useSelfServeComputerChoice } from '@/core/stores/company-role'
import { useFeatureFlag } from '@/core/stores/features'
import { useParticipants } from '@/core/stores/participants'
import { PersonAvatar, PersonPresenceBadge } from '@/ui/avatars/person-avatar'
import { Badge, OnlineBadge } from '@/ui/badge'
import { Button, IconButton, LinkButton } from '@/ui/button'
import { Card } from '@/ui/card'
import { Hero } from '@/ui/hero'
import { IconCheckCircle, IconClose, IconMessage, IconRobot, IconShieldCheck } from '@/ui/icons'
import { takeLostFocus } from '@/ui/layers/focus'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { EmployeeEgressCard } from '../policies/egress-cards'
import { EmployeeEmailCard } from '../policies/email-cards'
import { AgentAccessCard, DesktopAppGrantsCard } from './access-cards'
import { ComputerCard } from './computer/computer-card'
import { ComputerUseCard } from './computer-use-card'
import { LiveVoiceCard } from './live-voice-card'
import { MemoryCard } from './memory/memory-card'
import { OverviewCards } from './overview-cards'
import { SessionsCard } from './sessions-card'
import { CollaborateCard, EmployeeActivityCard, ManagementCard } from './side-cards'
import { WorkMethodsCard } from './work-methods/work-methods-card'
import './profile.css'

const OVERVIEW_REFRESH_EVENTS = ['board.changed', 'doc.changed', 'message.new', 'computers.status'] as const

export type ProfileDialog = 'assign' | 'join' | 'edit'

export function EmployeeDetailPage({ agentId = '' }: { agentId?: string }) {
  const t = useTranslate()
  useEffect(() => preloadSlot('DesktopPanel'), [])
  // So that a new name or an offboarding, made in another window, shows here.
  const revision = useParticipants(({ byId }) => `${byId[agentId]?.name}:${byId[agentId]?.departedAt}`)
  const { data, error, status, reload } = useResource(`agent:${agentId}`, () => extendedApi.agentOverview(agentId), {
    refreshOn: OVERVIEW_REFRESH_EVENTS,
    revision,
  })
  if (data) return <Profile key={agentId} overview={data} reload={reload} />
  return (
    <div className="kv-view kv-scroll">
      <Card>
        {!error ? (
          <Skeleton rows={5} />
        ) : status === 404 ? (
          <EmptyState icon={<IconRobot />}>{t('emp.notFound')}</EmptyState>
        ) : (
          <LoadFailed error={error} onRetry={reload} />
        )}
      </Card>
    </div>
  )
}

function Profile({ overview, reload }: { overview: AgentOverview; reload(): void }) {
  const t = useTranslate()
  const {
    employee: { person },
    admin,
  } = overview
  const { id: agentId, name } = person
  const participant = useParticipants(({ byId }) => byId[agentId])
  const manager = useIsManager()
  const flags = {
    memory: useFeatureFlag('kovra_memory_console'),
    calls: useFeatureFlag('kovra_live_call'),
    learning: useFeatureFlag('kovra_employee_learning'),
    moves: useSelfServeComputerChoice(),
  }
  const [dialog, setDialog] = useState<ProfileDialog | null>(null)
  const [moved, setMoved] = useState<string | null>(null)
  const present = !person.departed
  const selfServe = participant?.selfServe === true
  const computerId = present ? participant?.computerId : null
  const onClose = () => setDialog(null)

  function refresh() {
    void useParticipants.getState().refresh()
    reload()
  }

  function onMoved(text: string) {
    setMoved(text)
    refresh()
  }

  return (
    <div ref={takeLostFocus} tabIndex={-1} className="kv-view kv-beside kv-scroll kv-profile-page">
      <div>
        {moved && (
          <Card pad={false} role="status" className="kv-row">
            <span className="kv-text-green">
              <IconCheckCircle />
            </span>
            <span className="kv-row-main">{moved}</span>
            <IconButton label={t('common.close')} onClick={() => setMoved(null)}>
              <IconClose />
            </IconButton>
          </Card>
        )}
        <ProfileHero overview={overview} canEdit={manager && participant !== undefined} onOpen={setDialog} />
        {computerId && (
          <Slot
            name="DesktopPanel"
            props={{ computerId, agentId, name }}
            fallback={
              <Card>
                <Skeleton />
              </Card>
            }
          />
        )}
        {present && (
          <Card className="kv-profile-halves">
            {manager && computerId && <DesktopAppGrantsCard computerId={computerId} agentId={agentId} />}
            <AgentAccessCard agentId={agentId} />
          </Card>
        )}
        {manager && computerId && <ComputerUseCard computerId={computerId} agentId={agentId} />}
        <OverviewCards overview={overview} />
        {present && <EmployeeEgressCard agentId={agentId} canManage={manager} />}
        {flags.learning && <WorkMethodsCard agentId={agentId} selfServe={selfServe} />}
        {flags.memory && (
          <MemoryCard computerId={computerId} agentId={agentId} agentName={name} canClearAttention={manager} />
        )}
      </div>
      <div>
        <EmployeeActivityCard overview={overview} />
        {selfServe && flags.moves && present && (
          <ComputerCard
            agentId={agentId}
            agentName={name}
            computerId={computerId}
            adminComputer={admin?.computer}
            canManage={manager}
            onMoved={onMoved}
          />
        )}
        <SessionsCard agentId={agentId} />
        <CollaborateCard overview={overview} onOpen={setDialog} />
        {present && <EmployeeEmailCard agentId={agentId} canManage={manager} />}
        {admin && !selfServe && <ManagementCard admin={admin} onEdit={() => setDialog('edit')} />}
        {manager && flags.calls && present && <LiveVoiceCard agentId={agentId} />}
      </div>
      {dialog === 'assign' && <Slot name="AssignWorkDialog" props={{ assigneeId: agentId, onClose, onDone: reload }} />}
      {dialog === 'join' && <Slot name="JoinDialog" props={{ agent: person, onClose, onDone: reload }} />}
      {dialog === 'edit' && participant && (
        <Slot name="AgentEditorDialog" props={{ agent: participant, onClose, onSaved: refresh }} />
      )}
    </div>
  )
}

function ProfileHero({
  overview,
  canEdit,
  onOpen,
}: {
  overview: AgentOverview
  canEdit: boolean
  onOpen(dialog: ProfileDialog): void
}) {
  const t = useTranslate()
  const { person, online, department, positionName, managedBy, blueprint, bio } = overview.employee
  const { id, name, departed } = person
  return (
    <Hero slogan={t('emp.slogan')} minHeight={190}>
      <div className="kv-profile">
        <div className="kv-trail">
          <LinkButton onClick={() => useKovraNav.getState().go({ name: 'employees' })}>
            {t('emp.breadcrumb')}
          </LinkButton>
          <i>/</i>
          <b>{name}</b>
        </div>
        <PersonAvatar person={person} size={112} showStatus={false} />
        <div>
          <div className="kv-staff-line">
            <h1>{t('emp.detailTitle', { name })}</h1>
            {departed ? (
              <Badge tone="gray">{t('identity.departed')}</Badge>
            ) : online === false ? (
              <OnlineBadge online={false} />
            ) : (
              <PersonPresenceBadge person={person} />
            )}
          </div>
          <p className="kv-staff-line kv-profile-role">
            {[person.role || '—', department, positionName].filter(Boolean).join(' | ')}
            {managedBy === 'platform' && (
              <Badge tone="purple" compact>
                <IconShieldCheck />
                {t('emp.managedPlatform')}
              </Badge>
            )}
            {blueprint && (
              <Badge tone="gray" compact>
                {t('emp.blueprint', blueprint)}
              </Badge>
            )}
          </p>
          {bio && <p className="kv-profile-bio line-clamp-3">{bio}</p>}
          <div className="kv-actions">
            <Button
              variant="primary"
              icon={<IconMessage />}
              disabled={departed}
              onClick={() => openDirectChat(id, overview.directConversationId)}
            >
              {t('emp.chat')}
            </Button>
            <Button disabled={departed} onClick={() => onOpen('assign')}>
              {t('emp.assign')}
            </Button>
            {canEdit && (
              <Button variant="ghost" onClick={() => onOpen('edit')}>
                {t('emp.edit')}
              </Button>
            )}
          </div>
        </div>
      </div>
    </Hero>
  )
}
