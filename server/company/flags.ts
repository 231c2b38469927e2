import {
  AlwaysOnFlags,
  ContractDerivedFlags,
  type DerivedFlag,
  DesktopFlags,
  type FeatureFlag,
  SwitchedFlags,
} from '@/core/rules/company/flags'
import type { App } from '../app'
import { Hook } from '../hooks'
import { found, refused } from '../http/refusal'
import type { CompanyRecord } from './records'

/** Keys that this server doesn't know are kept, and follow their override. */
export type Flags = Record<FeatureFlag, boolean> & Record<string, boolean>

const all = (keys: readonly string[], on: boolean) => Object.fromEntries(keys.map((key) => [key, on]))

/** What holds for a company without an override. */
export const FLAG_DEFAULTS = all([...SwitchedFlags, ...ContractDerivedFlags], false)

const ALWAYS_ON = all(AlwaysOnFlags, true)

/** For the flags that a higher feature's records decide. One that nobody derives follows its override. */
export const derivesFlags = new Hook<(app: App, company: CompanyRecord) => Partial<Record<DerivedFlag, boolean>>>()

/** An operator has set or cleared one of the company's overrides. */
export const onFlagSwitched = new Hook<(app: App, companyId: string, key: string) => void>()

function derivedFlags(app: App, company: CompanyRecord): Partial<Record<DerivedFlag, boolean>> {
  const own = {
    kovra_managed_gateway: (company.entitlement?.seatsPlatformModel ?? 0) > 0,
    kovra_web_login: DesktopFlags.some((key) => company.flagOverrides[key] ?? FLAG_DEFAULTS[key]),
  }
  return Object.assign(own, ...derivesFlags.run(app, company))
}

/** Always on, else derived, else the company's override, else the default. */
export function flagsOf(app: App, companyId: string): Flags {
  const company = found(app.db.companies.get(companyId), 'Company')
  // Spreading this many keys would take ten times as long, and every open channel asks at each change of a right.
  return Object.assign({}, FLAG_DEFAULTS, company.flagOverrides, derivedFlags(app, company), ALWAYS_ON) as Flags
}

/** `code` is for the operations whose screens expect a word of their own. */
export function requireFlag(app: App, companyId: string, key: FeatureFlag, code?: string): void {
  if (!flagsOf(app, companyId)[key]) throw refused('feature_disabled', [], code)
}
