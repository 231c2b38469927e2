import type { NavPage } from '../../navigation/pages'
import { isOneOf, oneOf } from '../values'

/** In their order, each with whether phones have it too. */
const TABS = {
  employees: { onPhones: true },
  org: { onPhones: true },
  policies: { onPhones: false },
  runtime: { onPhones: false },
  connections: { onPhones: false },
  usage: { onPhones: true },
  conversations: { onPhones: true },
  audit: { onPhones: false },
} satisfies Record<string, { onPhones: boolean }>

export type AdminTabKey = keyof typeof TABS

const ADMIN_TABS = Object.keys(TABS) as AdminTabKey[]
const MOBILE_ADMIN_TABS = ADMIN_TABS.filter((tab) => TABS[tab].onPhones)

type AdminTabFacts = Record<'connectorsOn' | 'wechatOn' | 'phoneOn' | 'oversightOn' | 'mobile', boolean>

export function adminTabsFor({ connectorsOn, wechatOn, phoneOn, oversightOn, mobile }: AdminTabFacts): AdminTabKey[] {
  const switchedOn: Partial<Record<AdminTabKey, boolean>> = {
    connections: connectorsOn || wechatOn || phoneOn,
    conversations: oversightOn,
  }
  return ADMIN_TABS.filter((tab) => (switchedOn[tab] ?? true) && (!mobile || isOneOf(MOBILE_ADMIN_TABS, tab)))
}

export const mobileAdminTab = (tab: string | null | undefined) => oneOf(MOBILE_ADMIN_TABS, tab, 'employees')

/** The page of a section, or none where a phone would open another section in its place. */
export const adminTabPage = (tab: AdminTabKey, mobile: boolean): NavPage | null =>
  mobile && !isOneOf(MOBILE_ADMIN_TABS, tab) ? null : { name: 'admin', tab }
