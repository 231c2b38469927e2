import type { NavPage } from '../../navigation/pages'
import { isOneOf, oneOf } from '../values'

export const ADMIN_TABS = [
  'employees',
  'org',
  'policies',
  'runtime',
  'connections',
  'usage',
  'conversations',
  'audit',
] as const
export const MOBILE_ADMIN_TABS = ['employees', 'org', 'usage', 'conversations'] as const

export type AdminTabKey = (typeof ADMIN_TABS)[number]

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
