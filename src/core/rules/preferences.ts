import type { CompanyMembership } from '../api/account'
import type { Preferences } from '../api/me'
import { isCompanyManager } from './roles'

/** The preferences that have an effect. The settings show no other switch. */
export const LIVE_PREFERENCE_KEYS: ReadonlySet<string> = new Set(['notify.push'])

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

export function isSwitchOn(prefs: Preferences, { key, onByDefault }: { key: string; onByDefault: boolean }): boolean {
  const value = prefs[key]
  return typeof value === 'boolean' ? value : onByDefault
}

export const wantsPush = (prefs: Preferences) => prefs['notify.push'] === undefined || Boolean(prefs['notify.push'])

export const showsWorkspaceSection = (companies: readonly CompanyMembership[], activeCompanyId: string | null) =>
  companies.length > 1 || isCompanyManager(companies.find(({ id }) => id === activeCompanyId)?.role)
