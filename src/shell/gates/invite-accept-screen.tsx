import { useState } from 'react'
import type { Company } from '@/core/api/company/companies'
import { IS_DESKTOP_SHELL } from '@/core/device/surface'
import { useBaseTranslate } from '@/core/i18n'
import { roleLabel } from '@/core/rules/company/roles'
import { useSession } from '@/core/session/session'
import { Card } from '@/ui/card'
import { EntryCard, EntryPage, PrimaryActionButton } from '@/ui/entry-page'
import { FieldError } from '@/ui/forms/form-field'
import { IconUser } from '@/ui/icons'
import { signOut } from '../sign-out'
import {
  AlreadyMemberPanel,
  InviteJoinedPanel,
  InviteNotice,
  InviteRetryPanel,
  InviteSignInPanel,
  NotNowButton,
} from './invite-panels'
import { useInvitation } from './use-invitation'

const DEAD_ENDS = {
  not_found: ['inviteAccept.linkBrokenTitle', 'inviteAccept.linkBrokenBody'],
  revoked: ['inviteAccept.revokedTitle', 'inviteAccept.revokedBody'],
  expired: ['inviteAccept.expiredTitle', 'inviteAccept.expiredBody'],
  consumed: ['inviteAccept.usedTitle', 'inviteAccept.usedBody'],
} as const

interface InviteProps {
  token: string
  onDone(): void
}

export const InviteAcceptScreen = (props: InviteProps) => (
  <EntryPage>
    <Invitation {...props} />
  </EntryPage>
)

function Invitation({ token, onDone }: InviteProps) {
  const t = useBaseTranslate()
  const user = useSession((session) => session.user)
  const signedIn = useSession((session) => session.token !== null)
  const [joined, setJoined] = useState<Company>()

  function enter(company: Company | undefined) {
    if (company) useSession.getState().setActiveCompany(company.id)
    onDone()
  }
  const { preview, loadError, reload, joining, joinError, isFull, join } = useInvitation(
    token,
    IS_DESKTOP_SHELL ? onDone : setJoined,
  )
  const invitation = preview?.invitation
  const company = invitation?.company.name || t('kovra.brand.name')
  const inviter = invitation?.inviterName || t('kovra.invite.someone')

  if (joined) return <InviteJoinedPanel companyName={joined.name} onContinue={() => enter(joined)} />
  if (loadError)
    return (
      <InviteRetryPanel
        title={t('inviteAccept.couldntLoadTitle')}
        body={loadError}
        onRetry={reload}
        onDismiss={onDone}
      />
    )

  switch (preview?.status) {
    case undefined:
      return (
        <Card className="kv-entry-card">
          <p role="status">{t('inviteAccept.checking')}</p>
        </Card>
      )
    case 'already_member':
      return <AlreadyMemberPanel companyName={company} onSwitch={() => enter(invitation?.company)} />
    case 'wrong_email':
      return (
        <EntryCard mark={<IconUser />} title={t('inviteAccept.wrongAccount')}>
          <p>
            {t('inviteAccept.wrongAccountBody', {
              company,
              email: invitation?.email ?? '',
              current: user?.email ?? '',
            })}
          </p>
          <PrimaryActionButton onClick={signOut}>{t('inviteAccept.signOut')}</PrimaryActionButton>
          <NotNowButton onClick={onDone} />
        </EntryCard>
      )
    case 'valid':
      if (signedIn && isFull)
        return (
          <InviteRetryPanel
            title={t('inviteAccept.fullTitle', { name: company })}
            body={t('inviteAccept.fullBody', { inviter })}
            busy={joining}
            onRetry={join}
            onDismiss={onDone}
          />
        )
      return (
        <EntryCard lead={t('inviteAccept.invitedBy', { name: inviter })} title={company}>
          {invitation?.note && <p>“{invitation.note}”</p>}
          {signedIn ? (
            <>
              <PrimaryActionButton busy={joining} onClick={join}>
                {joining
                  ? t('inviteAccept.joinBusy')
                  : t('inviteAccept.joinAs', { company, role: roleLabel(t, invitation?.role ?? 'member') })}
              </PrimaryActionButton>
              <NotNowButton onClick={onDone} />
            </>
          ) : (
            <InviteSignInPanel />
          )}
          {joinError && <FieldError>{joinError}</FieldError>}
        </EntryCard>
      )
    default: {
      const [title, body] = DEAD_ENDS[preview?.status ?? 'not_found'] ?? DEAD_ENDS.not_found
      return <InviteNotice title={t(title)} body={t(body, { name: company })} onDismiss={onDone} />
    }
  }
}
