import { loadPhoneOverview } from '@/core/api/channels/phone'
import { wechatApi } from '@/core/api/channels/wechat'
import { useIsMobileLayout } from '@/core/device/window-size'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { useResource } from '@/core/resource'
import { Badge } from '@/ui/badge'
import { FieldError } from '@/ui/forms/form-field'
import { IconChevronRight } from '@/ui/icons'
import { agentChannelRows, CHANNEL_ICONS, connectionsRoute, devicesOf, useEnabledChannels } from './channels'

/** What one employee may use. Each line leads to the page where that is changed. */
export function AgentChannelGrants({ agentId }: { agentId: string }) {
  const t = useTranslate()
  const go = useKovraNav((nav) => nav.go)
  // A phone has no connections tab to lead to.
  const leads = !useIsMobileLayout()
  const channels = useEnabledChannels()
  const wechat = useResource(channels.includes('wechat') ? `emp-wechat-${agentId}` : null, () =>
    wechatApi.employee(agentId),
  )
  const phone = useResource(channels.includes('phone') ? 'emp-phone-overview' : null, loadPhoneOverview)
  if (channels.length === 0) return null

  const rows = agentChannelRows(agentId, wechat.data, phone.data && devicesOf(phone.data), t)
  const error = rows.length < channels.length && (wechat.error ?? phone.error)

  return (
    <section>
      <h3 className="kv-label-small">{t('conn.emp.title')}</h3>
      <p className="kv-hint">{t('conn.emp.hint')}</p>
      {rows.map(({ channel, granted, detail }) => {
        const Icon = CHANNEL_ICONS[channel]
        return (
          <button
            key={channel}
            type="button"
            className="kv-row kv-row-flush"
            title={t('conn.emp.manage')}
            disabled={!leads}
            onClick={() => go(connectionsRoute(channel, agentId))}
          >
            <span className="kv-row-main grid gap-1">
              <span className="flex items-center gap-2">
                <Icon size={16} />
                <b className="kv-row-title flex-1">{t(`conn.ch.${channel}`)}</b>
                <Badge tone={granted ? 'green' : 'gray'} dot={granted} compact>
                  {t(granted ? 'conn.granted' : 'conn.notGranted')}
                </Badge>
              </span>
              {granted && <span className="kv-row-meta pl-6">{detail}</span>}
            </span>
            {leads && <IconChevronRight />}
          </button>
        )
      })}
      {error && <FieldError>{error}</FieldError>}
    </section>
  )
}
