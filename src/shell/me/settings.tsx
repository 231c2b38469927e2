// The sections and rows that the desktop's and the phone's settings are both made of.
import type { ReactNode } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { isSwitchOn, livePreferenceItems, type PreferenceToggle } from '@/core/rules/account/preferences'
import { usePrefs } from '@/core/stores/prefs'
import { IconChevronRight } from '@/ui/icons'
import { AppearanceSelect, ChatLayoutSelect, LanguageSelect } from './selectors'
import './me.css'
import '@/ui/forms/switch.css'

export function MeSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="kv-me-section">
      <h2>{title}</h2>
      {children}
    </section>
  )
}

/** Paper for rows, with a line between them. */
export const Rows = ({ children }: { children: ReactNode }) => <div className="kv-card kv-settings">{children}</div>

export function SettingText({ label, hint }: { label: string; hint?: ReactNode }) {
  return (
    <span className="kv-row-main">
      <span className="kv-row-title">{label}</span>
      {hint && <span className="kv-row-meta">{hint}</span>}
    </span>
  )
}

export function SettingRow({ label, hint, children }: { label: string; hint?: ReactNode; children?: ReactNode }) {
  return (
    <div className="kv-setting">
      <SettingText label={label} hint={hint} />
      {children}
    </div>
  )
}

interface EntryRowProps {
  icon: ReactNode
  label: string
  badge?: ReactNode
  onClick(): void
}

/** A row that leads somewhere. */
export function EntryRow({ icon, label, badge, onClick }: EntryRowProps) {
  return (
    <button type="button" className="kv-setting kv-setting-entry" onClick={onClick}>
      {icon}
      <span className="kv-row-main kv-cut">{label}</span>
      {badge}
      <IconChevronRight />
    </button>
  )
}

export function PreferenceSection({ title, toggles }: { title: string; toggles: readonly PreferenceToggle[] }) {
  const t = useBaseTranslate()
  const { prefs, setPref } = usePrefs()
  const live = livePreferenceItems(toggles)
  if (live.length === 0) return null
  return (
    <MeSection title={title}>
      <Rows>
        {live.map((toggle) => {
          const on = isSwitchOn(prefs, toggle)
          return (
            <button
              key={toggle.key}
              type="button"
              role="switch"
              aria-checked={on}
              className="kv-setting"
              onClick={() => setPref(toggle.key, !on)}
            >
              <SettingText label={t(toggle.labelKey)} hint={t(toggle.descriptionKey)} />
              <span className="kv-switch" />
            </button>
          )
        })}
      </Rows>
    </MeSection>
  )
}

export function LanguageSection({ title }: { title: string }) {
  const t = useBaseTranslate()
  return (
    <MeSection title={title}>
      <Rows>
        <SettingRow label={t('common.language')} hint={t('common.languageSub')}>
          <LanguageSelect />
        </SettingRow>
      </Rows>
    </MeSection>
  )
}

export function AppearanceSection({ title }: { title: string }) {
  const t = useBaseTranslate()
  return (
    <MeSection title={title}>
      <Rows>
        <SettingRow label={t('common.appearance')} hint={t('common.appearanceSub')}>
          <AppearanceSelect />
        </SettingRow>
        <SettingRow label={t('common.chatLayout')} hint={t('common.chatLayoutSub')}>
          <ChatLayoutSelect />
        </SettingRow>
      </Rows>
    </MeSection>
  )
}
