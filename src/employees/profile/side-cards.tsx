import type { ReactNode } from 'react'
import type { AgentOverview, EmployeeAdministration } from '@/core/api/employees/employees'
import { formatDurationSeconds } from '@/core/format/durations'
import { formatOneDecimal } from '@/core/format/numbers'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openDirectChat } from '@/core/navigation/openers'
import { dotted } from '@/core/rules/lists'
import type { Tone } from '@/core/rules/tone'
import { computerNameOrKind, isHostedComputer } from '@/core/stores/computers'
import { PersonPresenceBadge } from '@/ui/avatars/person-avatar'
import { Badge, OnlineBadge } from '@/ui/badge'
import { Button } from '@/ui/button'
import {
  IconBolt,
  IconCheckCircle,
  IconClock,
  IconHistory,
  IconLock,
  IconMessage,
  IconSettings,
  IconUnlock,
  IconUserPlus,
  IconWorkPlus,
} from '@/ui/icons'
import { Fact, Facts } from '@/ui/page/facts'
import { Hint, PlainRowText, Section } from '../parts'
import { GATEWAY_TONES, gatewayState } from '../policies/managed-gateway-notice'
import type { ProfileDialog } from './employee-detail-page'

function StatRow({
  icon,
  tone,
  label,
  sub,
  children,
}: {
  icon: ReactNode
  tone: Tone
  label: string
  sub?: ReactNode
  children: ReactNode
}) {
  return (
    <div className="kv-row">
      <span className={`kv-tile kv-tone-${tone}`}>{icon}</span>
      <PlainRowText title={label} meta={sub} />
      {children}
    </div>
  )
}

export function EmployeeActivityCard({ overview }: { overview: AgentOverview }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const {
    employee: { person, online },
    runtime: { today, last7d, lastActivityAt },
  } = overview
  const minutes = today.activeMinutes
  return (
    <Section
      bare
      className="kv-profile-aside"
      title={t('emp.runtime')}
      extra={online === null ? <PersonPresenceBadge person={person} /> : <OnlineBadge online={online} />}
    >
      <StatRow icon={<IconClock />} tone="blue" label={t('emp.todayActive')}>
        <b className="kv-profile-figure">
          {minutes >= 60
            ? `${formatOneDecimal(minutes / 60)} ${t('dash.statAiUnit')}`
            : t('time.minutes', { n: Math.round(minutes) })}
        </b>
      </StatRow>
      <StatRow
        icon={<IconCheckCircle />}
        tone="green"
        label={t('emp.todayDone')}
        sub={
          today.failedRuns > 0 && <span className="kv-text-red">{t('emp.todayFailed', { n: today.failedRuns })}</span>
        }
      >
        <b className="kv-profile-figure">{today.completedRuns}</b>
      </StatRow>
      <StatRow
        icon={<IconBolt />}
        tone="purple"
        label={t('emp.avgRun')}
        sub={t('emp.weekRuns', { n: last7d.completedRuns + last7d.failedRuns })}
      >
        <b className="kv-profile-figure">{formatDurationSeconds(last7d.avgRunSeconds, t) ?? '—'}</b>
      </StatRow>
      <StatRow icon={<IconHistory />} tone="cyan" label={t('emp.lastActivity')}>
        <b className="kv-profile-figure">
          <small>{lastActivityAt ? ago(lastActivityAt) : t('emp.never')}</small>
        </b>
      </StatRow>
    </Section>
  )
}

export function CollaborateCard({
  overview,
  onOpen,
}: {
  overview: AgentOverview
  onOpen(dialog: ProfileDialog): void
}) {
  const t = useTranslate()
  const { id, name, departed } = overview.employee.person
  const ways = [
    {
      key: 'Chat',
      tone: 'amber',
      icon: <IconMessage />,
      button: 'emp.chat',
      act: () => openDirectChat(id, overview.directConversationId),
    },
    { key: 'Assign', tone: 'green', icon: <IconWorkPlus />, button: 'emp.assign', act: () => onOpen('assign') },
    { key: 'Join', tone: 'purple', icon: <IconUserPlus />, button: 'emp.join', act: () => onOpen('join') },
  ] as const
  return (
    <Section bare className="kv-profile-aside" title={t('emp.collab')}>
      {ways.map(({ key, tone, icon, button, act }) => (
        <StatRow
          key={key}
          icon={icon}
          tone={tone}
          label={t(`emp.collab${key}`, { name })}
          sub={t(`emp.collab${key}Sub`)}
        >
          <Button size="small" disabled={departed} onClick={act}>
            {t(button)}
          </Button>
        </StatRow>
      ))}
    </Section>
  )
}

export function ManagementCard({ admin, onEdit }: { admin: EmployeeAdministration; onEdit(): void }) {
  const t = useTranslate()
  const { blueprint, managedBy, configLocked, computer, billingOwner, managedGateway } = admin
  const gateway = managedGateway && gatewayState(managedGateway)
  return (
    <Section
      icon={<IconSettings />}
      title={t('emp.config')}
      extra={
        <Button size="small" variant="ghost" onClick={onEdit}>
          {t('emp.edit')}
        </Button>
      }
    >
      <Hint>{t('emp.configHint')}</Hint>
      <Facts>
        <Fact label={t('emp.cfg.blueprint')}>
          {blueprint ? `${blueprint.code} v${blueprint.version}` : t('emp.cfg.none')}
        </Fact>
        <Fact label={t('emp.cfg.state')}>
          <span className="flex items-baseline gap-1">
            <span className="self-center">{configLocked ? <IconLock /> : <IconUnlock />}</span>
            {t(`emp.managedBy.${managedBy}`)} / {t(configLocked ? 'emp.cfg.locked' : 'emp.cfg.unlocked')}
          </span>
        </Fact>
        <Fact label={t('emp.cfg.computer')}>
          {computer && (
            <span className="kv-staff-line">
              {dotted(computerNameOrKind(computer), computer.daemonVersion && `v${computer.daemonVersion}`)}
              {isHostedComputer(computer) && (
                <Badge tone="purple" compact>
                  {t('computer.platformHosted')}
                </Badge>
              )}
            </span>
          )}
        </Fact>
        <Fact label={t('emp.cfg.billing')}>{t(`emp.billing.${billingOwner}`)}</Fact>
        {gateway && (
          <Fact label={t('emp.cfg.gateway')}>
            <Badge tone={GATEWAY_TONES[gateway]}>{t(`emp.gateway.${gateway}`)}</Badge>
          </Fact>
        )}
      </Facts>
    </Section>
  )
}
