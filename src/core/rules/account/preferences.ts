import type { CompanyMembership } from '../../api/account/account'
import type { Preferences } from '../../api/account/me'
import { isCompanyManager } from '../company/roles'

/** The preferences that have an effect. The settings show no other switch. */
const LIVE_PREFERENCE_KEYS: ReadonlySet<string> = new Set(['notify.push'])

export const livePreferenceItems = <Item extends { key: string }>(items: readonly Item[]) =>
  items.filter(({ key }) => LIVE_PREFERENCE_KEYS.has(key))

const toggle = <Name extends string>(key: string, name: Name, onByDefault: boolean) =>
  ({ key, labelKey: `mobileMe.prefs.${name}`, descriptionKey: `mobileMe.prefs.${name}Sub`, onByDefault }) as const

export const MobilePreferenceToggles = [
  toggle('notify.push', 'push', true),
  toggle('notify.group_pull', 'groupPull', true),
  toggle('notify.mention', 'mention', true),
  toggle('ui.typing_indicators', 'typing', true),
  toggle('ui.reduce_motion', 'reduceMotion', false),
  toggle('agents.new_tools_ok', 'newTools', true),
]

const setting = <Name extends string>(key: string, name: Name, onByDefault: boolean) =>
  ({ key, labelKey: `me.prefs.${name}`, descriptionKey: `me.prefs.${name}Sub`, onByDefault }) as const

export const PreferenceToggles = [
  {
    titleKey: 'me.prefs.notifications',
    toggles: [
      setting('notify.group_pulled', 'groupPulled', true),
      setting('notify.whisper_mention', 'whisperMention', true),
      setting('notify.convene_called', 'conveneCalled', true),
      setting('notify.daily_summary', 'dailySummary', false),
    ],
  },
  {
    titleKey: 'me.prefs.lookFeel',
    toggles: [
      setting('ui.reduce_motion', 'reduceMotion', false),
      setting('ui.typing_indicators', 'typingIndicators', true),
      setting('ui.thoughts_in_main', 'thoughtsInMain', false),
    ],
  },
  {
    titleKey: 'me.prefs.privacy',
    toggles: [
      setting('priv.allow_silent_whispers', 'silentWhispers', true),
      setting('priv.allow_new_tools', 'newTools', true),
      setting('priv.allow_human_invites', 'humanInvites', false),
    ],
  },
] as const

export type PreferenceToggle = (typeof MobilePreferenceToggles | (typeof PreferenceToggles)[number]['toggles'])[number]

export function isSwitchOn(prefs: Preferences, { key, onByDefault }: { key: string; onByDefault: boolean }): boolean {
  const value = prefs[key]
  return typeof value === 'boolean' ? value : onByDefault
}

export const wantsPush = (prefs: Preferences) => prefs['notify.push'] === undefined || Boolean(prefs['notify.push'])

export const showsWorkspaceSection = (companies: readonly CompanyMembership[], activeCompanyId: string | null) =>
  companies.length > 1 || isCompanyManager(companies.find(({ id }) => id === activeCompanyId)?.role)
