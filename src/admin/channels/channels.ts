// The company's own accounts and devices: where their pages are, and how they are summed up.
import type { PhoneDevice, PhoneOverview } from '@/core/api/channels/phone'
import type {
  WechatComputer,
  WechatEmployeeGrantState,
  WechatGrant,
  WechatInstanceGrant,
} from '@/core/api/channels/wechat'
import type { Translate } from '@/core/i18n'
import type { NavPage } from '@/core/navigation/pages'
import { WECHAT_OPERATIONS } from '@/core/rules/company/wechat'
import { isDeviceReady } from '@/core/rules/phone/setup'
import { isOneOf } from '@/core/rules/values'
import { useFeatureFlag } from '@/core/stores/features'
import { IconMessage, IconPhone } from '@/ui/icons'

const ChannelOrder = ['wechat', 'phone'] as const
export type Channel = (typeof ChannelOrder)[number]

export const CHANNEL_ICONS = { wechat: IconMessage, phone: IconPhone }

export function useEnabledChannels(): Channel[] {
  const on = { wechat: useFeatureFlag('kovra_wechat'), phone: useFeatureFlag('kovra_phone') }
  return ChannelOrder.filter((channel) => on[channel])
}

export const connectionsRoute = (channel: Channel, agentId?: string | null): NavPage => ({
  name: 'admin',
  tab: 'connections',
  channel,
  ...(agentId && { agentId }),
})

interface ChannelSummary {
  bound: number
  /** None for a channel that knows no readiness. */
  ready: number | null
  grantedAgents: number
}

export const devicesOf = ({ enabled, devices }: PhoneOverview) => (enabled ? devices : [])

export const wechatGrantees = (grants: WechatInstanceGrant[]) =>
  new Set(grants.flatMap(({ agentId, operations }) => (operations.length > 0 ? agentId : [])))

export const wechatChannelSummary = (computers: WechatComputer[], grants: WechatInstanceGrant[]): ChannelSummary => ({
  bound: computers.filter(({ instanceId }) => instanceId).length,
  ready: null,
  grantedAgents: wechatGrantees(grants).size,
})

export const phoneChannelSummary = (devices: PhoneDevice[]): ChannelSummary => ({
  bound: devices.length,
  ready: devices.filter(isDeviceReady).length,
  grantedAgents: new Set(devices.flatMap(({ grant }) => (grant?.callEnabled ? grant.agentId : []))).size,
})

export const channelSummaryText = (channel: Channel, { bound, ready, grantedAgents }: ChannelSummary, t: Translate) =>
  [
    t(`conn.ch.${channel}.bound`, { n: bound }),
    ...(ready !== null && bound > 0 ? [t('conn.ch.ready', { n: ready })] : []),
    t('conn.ch.granted', { n: grantedAgents }),
  ].join(' · ')

function wechatGrantDetail({ operations, chatRefs }: WechatGrant, t: Translate): string {
  const labels = operations.map((each) => (isOneOf(WECHAT_OPERATIONS, each) ? t(`conn.wx.op.${each}`) : each))
  return `${labels.join(t('conn.listSep'))} · ${t('conn.wx.chats', { n: chatRefs.length })}`
}

const phoneGrantDetail = (devices: PhoneDevice[], t: Translate) =>
  devices
    .map(({ label, grant }) => `${label} · ${t(`conn.ph.scope.${grant?.numberScope === 'any' ? 'any' : 'allowlist'}`)}`)
    .join(t('conn.listSep'))

/** A channel that is off, or not loaded yet, is passed as `null` and has no row. */
export function agentChannelRows(
  agentId: string,
  wechat: WechatEmployeeGrantState | null,
  phones: PhoneDevice[] | null,
  t: Translate,
) {
  const row = (channel: Channel, detail: string) => ({
    channel,
    granted: detail !== '',
    detail: detail || t('conn.notGranted'),
  })
  const own = phones?.filter(({ grant }) => grant?.agentId === agentId && grant.callEnabled)
  return [
    wechat && row('wechat', wechat.granted && wechat.operations.length > 0 ? wechatGrantDetail(wechat, t) : ''),
    own && row('phone', phoneGrantDetail(own, t)),
  ].flatMap((each) => each ?? [])
}
