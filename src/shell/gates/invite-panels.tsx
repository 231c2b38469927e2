import { IS_WEB_ONLY } from '@/core/device/surface'
import { useBaseTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { EntryCard, PrimaryActionButton } from '@/ui/entry-page'
import { IconCheck, IconLink } from '@/ui/icons'
import { EmailCodeSignIn } from '../entry/email-code-sign-in'
import { DOWNLOAD_PAGE_URL, DownloadLink, openDesktopApp } from './desktop-app-links'

const DONE = <IconCheck className="kv-entry-done" />

export function InviteJoinedPanel({ companyName, onContinue }: { companyName: string; onContinue(): void }) {
  const t = useBaseTranslate()
  return (
    <EntryCard mark={DONE} title={t('inviteAccept.welcomeTo', { name: companyName })}>
      <p>{t(IS_WEB_ONLY ? 'inviteAccept.welcomeBody' : 'kovra.invite.joinedBody')}</p>
      <PrimaryActionButton onClick={IS_WEB_ONLY ? openDesktopApp : onContinue}>
        {t(IS_WEB_ONLY ? 'inviteAccept.openApp' : 'kovra.invite.enterKovra')}
      </PrimaryActionButton>
      <DownloadLink variant="button-secondary" />
    </EntryCard>
  )
}

export function AlreadyMemberPanel({ companyName, onSwitch }: { companyName: string; onSwitch(): void }) {
  const t = useBaseTranslate()
  return (
    <EntryCard mark={DONE} title={t('inviteAccept.alreadyIn', { name: companyName })}>
      <p>{t('inviteAccept.alreadyInBody')}</p>
      <PrimaryActionButton onClick={IS_WEB_ONLY ? openDesktopApp : onSwitch}>
        {t(IS_WEB_ONLY ? 'inviteAccept.openDesktop' : 'kovra.invite.enterKovra')}
      </PrimaryActionButton>
      <DownloadLink variant="button-secondary" />
    </EntryCard>
  )
}

/** The way on is there for a visitor too: the invitation waits on the device and would bar the sign-in page for good. */
export function InviteNotice({ title, body, onDismiss }: { title: string; body: string; onDismiss(): void }) {
  const t = useBaseTranslate()
  return (
    <EntryCard mark={<IconLink />} title={title}>
      <p>{body}</p>
      <PrimaryActionButton onClick={onDismiss}>{t('inviteAccept.continueToMirvox')}</PrimaryActionButton>
    </EntryCard>
  )
}

export function NotNowButton({ onClick }: { onClick(): void }) {
  const t = useBaseTranslate()
  return (
    <Button variant="ghost" onClick={onClick}>
      {t('inviteAccept.notNow')}
    </Button>
  )
}

interface InviteRetryPanelProps {
  title: string
  body: string
  busy?: boolean
  onRetry(): void
  onDismiss(): void
}

/** For what keeps the person out only for now: the invitation itself is good. */
export function InviteRetryPanel({ title, body, busy, onRetry, onDismiss }: InviteRetryPanelProps) {
  const t = useBaseTranslate()
  return (
    <EntryCard mark={<IconLink />} title={title}>
      <p role="alert">{body}</p>
      <PrimaryActionButton busy={busy} onClick={onRetry}>
        {t('kovra.shell.retry')}
      </PrimaryActionButton>
      <NotNowButton onClick={onDismiss} />
    </EntryCard>
  )
}

export function InviteSignInPanel() {
  const t = useBaseTranslate()
  return (
    <>
      <EmailCodeSignIn />
      <p className="kv-hint">{t('auth.signInToAccept')}</p>
      {DOWNLOAD_PAGE_URL && (
        <p className="kv-hint">
          {t('inviteAccept.getMirvoxPre')}
          <DownloadLink variant="text" label={t('inviteAccept.getMirvox')} />
        </p>
      )}
    </>
  )
}
