import { useState } from 'react'
import type { AdminEmployeeRow } from '@/core/api/employees/employees'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { dotted } from '@/core/rules/lists'
import { computerNameOrKind } from '@/core/stores/computers'
import { useParticipants } from '@/core/stores/participants'
import { PersonAvatar } from '@/ui/avatars/person-avatar'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { InfoNote } from '@/ui/info-note'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { Fact, Facts } from '@/ui/page/facts'
import { reveal } from '@/ui/reveal'
import { AgentChannelGrants } from '../channels/agent-channel-grants'
import { NoticeLine, useNotice } from '../notice'
import { EmployeeStateBadge, HostedBadge } from './badges'
import { blueprintLabel, canStartNewSession } from './rows'

interface EmployeeRowDetailProps {
  row: AdminEmployeeRow
  /** While any employee is being offboarded or brought back. */
  busy: boolean
  error: string | null
  /** In a narrow window it stands below the list, where a choice would seem to do nothing. */
  chosen: boolean
  onEdit(): void
  onToggle(): void
}

export function EmployeeRowDetail({ row, busy, error, chosen, onEdit, onToggle }: EmployeeRowDetailProps) {
  const t = useTranslate()
  const { person, departedAt, department } = row
  const { id: agentId, name } = person
  const [asking, setAsking] = useState(false)
  const session = useNotice()

  function askForNewSession() {
    session.clear()
    setAsking(true)
  }

  async function startNewSession() {
    await session.run(() => extendedApi.newEmployeeSession(agentId), t('adm.newSessionDone', { name }))
    setAsking(false)
  }

  return (
    <Card ref={chosen ? reveal : undefined} className="kv-admin-stack kv-admin-detail" aria-label={t('adm.detail')}>
      <CardHead
        title={t('adm.detail')}
        extra={
          <Button size="small" disabled={Boolean(departedAt)} onClick={onEdit}>
            {t('emp.edit')}
          </Button>
        }
      />
      <div className="kv-who" data-departed={departedAt ? '' : undefined}>
        <PersonAvatar person={person} size={60} showStatus={!departedAt} />
        <span>
          <b>{name}</b> <EmployeeStateBadge row={row} />
          <small className="kv-row-meta">{dotted(person.role || '—', department)}</small>
        </span>
      </div>
      <Configuration row={row} />
      <div className="kv-actions">
        <Button size="small" onClick={() => useKovraNav.getState().go({ name: 'employee', agentId })}>
          {t('adm.viewProfile')}
        </Button>
        {canStartNewSession(row) && (
          <Button size="small" disabled={busy} busy={session.busy} onClick={askForNewSession}>
            {t('adm.newSession')}
          </Button>
        )}
        <Button size="small" busy={busy} onClick={onToggle}>
          {t(departedAt ? 'adm.rehire' : 'adm.offboard')}
        </Button>
      </div>
      <NoticeLine notice={session} />
      {error && <FieldError>{error}</FieldError>}
      {!departedAt && <AgentChannelGrants key={agentId} agentId={agentId} />}
      {asking && (
        <ModalDialog
          title={t('adm.newSessionTitle', { name })}
          onClose={() => setAsking(false)}
          footer={
            <>
              <Button onClick={() => setAsking(false)}>{t('common.cancel')}</Button>
              <Button autoFocus variant="primary" busy={session.busy} onClick={startNewSession}>
                {t('adm.newSession')}
              </Button>
            </>
          }
        >
          <p>{t('adm.newSessionBody')}</p>
        </ModalDialog>
      )}
    </Card>
  )
}

function Configuration({ row }: { row: AdminEmployeeRow }) {
  const t = useTranslate()
  const { person, computer, managedBy, configLocked, managedGateway: gateway } = row
  const selfServe = useParticipants(({ byId }) => byId[person.id]?.selfServe)
  const manager = managedBy === 'platform' ? 'emp.managedBy.platform' : 'emp.managedBy.customer'
  const gatewayState = gateway?.tokenIssued ? 'emp.gateway.ok' : 'emp.gateway.pending'
  const locked = selfServe || configLocked
  return (
    <>
      <Facts>
        <Fact label={t('emp.cfg.blueprint')}>{row.blueprint ? <code>{blueprintLabel(row)}</code> : t('adm.none')}</Fact>
        <Fact label={t('emp.cfg.state')}>
          {t(selfServe ? 'emp.cfg.selfServe' : manager)} / {t(locked ? 'emp.cfg.locked' : 'emp.cfg.unlocked')}
        </Fact>
        <Fact label={t('emp.cfg.computer')}>
          {computer && (
            <>
              {computerNameOrKind(computer)} ·{' '}
              {t(computer.status === 'offline' ? 'presence.offline' : 'presence.online')} <HostedBadge row={row} />
            </>
          )}
        </Fact>
        <Fact label={t('emp.cfg.billing')}>{t(`emp.billing.${row.billingOwner}`)}</Fact>
        {gateway && !selfServe && (
          <Fact label={t('emp.cfg.gateway')}>{t(gateway.flagEnabled ? gatewayState : 'emp.gateway.flagOff')}</Fact>
        )}
      </Facts>
      {locked && <InfoNote>{t('adm.lockNote')}</InfoNote>}
    </>
  )
}
