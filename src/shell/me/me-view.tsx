import { useEffect, useState } from 'react'
import { desktopBridge } from '@/core/device/bridge'
import { OPEN_UPDATER_EVENT } from '@/core/device/window-events'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { PreferenceToggles } from '@/core/rules/account/preferences'
import { useSession } from '@/core/session/session'
import { useDevtools } from '@/core/stores/devtools'
import { usePlatformProvisioning } from '@/core/stores/features'
import { useParticipants } from '@/core/stores/participants'
import { useStatusToast } from '@/core/stores/status-toast'
import { SERVER_ORIGIN } from '@/core/transport/origin'
import { Avatar } from '@/ui/avatars/avatar'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Toggle } from '@/ui/forms/toggle'
import { Hero } from '@/ui/hero'
import { IconLogOut, IconRefresh } from '@/ui/icons'
import { Tabs } from '@/ui/tabs'
import { useRequest } from '@/ui/use-request'
import { signOutAndReload } from '../sign-out'
import { AvatarChangeButton } from './avatar-change-button'
import { DisplayNameEditor } from './display-name-editor'
import { PrivacySection } from './privacy-section'
import { AppearanceSection, LanguageSection, MeSection, PreferenceSection, Rows, SettingRow } from './settings'

const ME_TABS = ['profile', 'preferences'] as const
type MeTab = (typeof ME_TABS)[number]

export function MeView() {
  const t = useBaseTranslate()
  const product = useTranslate()
  const [tab, setTab] = useState<MeTab>('profile')
  return (
    <div className="kv-me kv-scroll">
      <div>
        <Hero>
          <h1>{t('me.headline')}</h1>
          <p>{product('me.subtitle')}</p>
        </Hero>
        <Tabs<MeTab>
          label={t('me.headline')}
          tabs={ME_TABS.map((key) => ({ key, label: t(`me.tab.${key}`) }))}
          active={tab}
          onChange={setTab}
        />
        <div role="tabpanel" aria-label={t(`me.tab.${tab}`)} className="kv-me-sections" data-tab={tab}>
          {tab === 'profile' ? <MeProfileTab /> : <MePreferencesTab />}
        </div>
      </div>
    </div>
  )
}

function MeProfileTab() {
  const t = useBaseTranslate()
  const user = useSession((session) => session.user)
  const participant = useParticipants(({ byId }) => user && byId[user.id])
  const provisioned = usePlatformProvisioning()
  if (!user) return null
  return (
    <>
      <MeSection title={t('me.sectionIdentity')}>
        <div className="kv-card kv-me-identity">
          <div className="grid justify-items-center gap-3">
            {participant ? (
              <Avatar p={participant} size={88} showStatus={false} />
            ) : (
              <span className="kv-me-faceless" />
            )}
            <AvatarChangeButton variant="desktop" />
          </div>
          <div className="grid min-w-0 flex-1 gap-2">
            <DisplayNameEditor variant="desktop" />
            <p className="kv-badges kv-secondary">
              <span className="kv-cut">{user.email}</span>
              {user.providers?.map((provider) => (
                <Badge key={provider} tone="gray" compact className="uppercase">
                  {provider}
                </Badge>
              ))}
            </p>
          </div>
        </div>
      </MeSection>
      <MeSessionSection />
      <MeAboutSection />
      {provisioned && <PrivacySection />}
    </>
  )
}

function MeSessionSection() {
  const t = useBaseTranslate()
  const product = useTranslate()
  const { busy: leaving, run } = useRequest()
  return (
    <MeSection title={t('me.sectionSession')}>
      <Rows>
        <SettingRow
          label={t('me.sessionTitle', { server: SERVER_ORIGIN || product('me.sameOrigin') })}
          hint={t('me.sessionHint')}
        >
          <Button variant="danger" icon={<IconLogOut />} busy={leaving} onClick={() => run(signOutAndReload)}>
            {t('common.signOut')}
          </Button>
        </SettingRow>
      </Rows>
    </MeSection>
  )
}

function MeAboutSection() {
  const t = useBaseTranslate()
  const { data: app } = useResource('app-info', async () => desktopBridge()?.update?.getAppInfo?.())
  if (!app) return null
  return (
    <MeSection title={t('me.sectionAbout')}>
      <Rows>
        <SettingRow
          label={t('me.versionLine', { version: app.version })}
          hint={t(app.autoUpdateSupported ? 'me.autoUpdateDaily' : 'me.autoUpdateUnsupported')}
        >
          <Button icon={<IconRefresh />} onClick={() => window.dispatchEvent(new Event(OPEN_UPDATER_EVENT))}>
            {t('me.checkUpdates')}
          </Button>
        </SettingRow>
      </Rows>
    </MeSection>
  )
}

function MePreferencesTab() {
  const t = useBaseTranslate()
  const product = useTranslate()
  const { canEnable, enabled, localDev, load, setDevMode } = useDevtools()
  useEffect(() => void load(), [load])
  const switchDevMode = (on: boolean) =>
    setDevMode(on).catch(() => useStatusToast.getState().show(product('me.saveFailed')))

  return (
    <>
      {PreferenceToggles.map(({ titleKey, toggles }) => (
        <PreferenceSection key={titleKey} title={t(titleKey)} toggles={toggles} />
      ))}
      <LanguageSection title={t('me.prefs.languageSection')} />
      <AppearanceSection title={t('me.prefs.appearanceSection')} />
      {canEnable && (
        <MeSection title={t('me.prefs.developer')}>
          <Rows>
            <Toggle
              className="kv-setting"
              label={t('me.prefs.developerMode')}
              description={t(localDev ? 'me.prefs.developerModeLocal' : 'me.prefs.developerModeSub')}
              checked={enabled}
              disabled={localDev}
              onCheckedChange={switchDevMode}
            />
          </Rows>
        </MeSection>
      )}
    </>
  )
}
