// With "?webonly=1" the browser only signs in, and hands the session to the desktop app.
import { useEffect } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { useSession } from '@/core/session/session'
import { Button } from '@/ui/button'
import { Card } from '@/ui/card'
import { EntryCard, EntryPage, PrimaryActionButton } from '@/ui/entry-page'
import { AuthGate } from '../entry/auth-gate'
import { EmailCodeSignIn } from '../entry/email-code-sign-in'
import { AddressError } from '../entry/sign-in-page'
import { signOut } from '../sign-out'
import { DownloadLink, desktopHandoverLink, navigateTo, openDesktopApp } from './desktop-app-links'

export const WebOnlyRoot = () => (
  <AuthGate signedOut={<WebSignInPage />}>
    <WebSignedInPage />
  </AuthGate>
)

function WebSignInPage() {
  const t = useBaseTranslate()
  return (
    <EntryPage logoSize={64}>
      <h1>{t('web.desktopApp')}</h1>
      <p>{t('web.desktopAppSub')}</p>
      <Card>
        <EmailCodeSignIn />
        <AddressError />
        <p className="kv-entry-or">{t('web.or')}</p>
        <Button size="wide" onClick={openDesktopApp}>
          {t('web.openDesktop')}
        </Button>
        <DownloadLink variant="button-secondary" />
      </Card>
      <p className="kv-hint">{t('web.providerNote2')}</p>
    </EntryPage>
  )
}

function WebSignedInPage() {
  const t = useBaseTranslate()
  const link = useSession(({ token, activeCompanyId }) => desktopHandoverLink(token ?? '', activeCompanyId))
  useEffect(() => navigateTo(link), [link])
  return (
    <EntryPage logoSize={64}>
      <EntryCard title={t('web.signedIn')}>
        <p>{t('web.openingDesktop')}</p>
        <PrimaryActionButton onClick={() => navigateTo(link)}>{t('web.openDesktop')}</PrimaryActionButton>
        <DownloadLink variant="button-secondary" />
        <Button variant="ghost" onClick={signOut}>
          {t('web.signOut')}
        </Button>
      </EntryCard>
      <p className="kv-hint">{t('web.onlyDesktopNote')}</p>
    </EntryPage>
  )
}
