import { loadPhoneOverview } from '@/core/api/channels/phone'
import { loadWechatOverview } from '@/core/api/channels/wechat'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { useResource } from '@/core/resource'
import { IconChevronRight } from '@/ui/icons'
import {
  CHANNEL_ICONS,
  type Channel,
  channelSummaryText,
  connectionsRoute,
  devicesOf,
  phoneChannelSummary,
  wechatChannelSummary,
} from './channels'
import './channels.css'

const SUMMARIES = {
  wechat: () => loadWechatOverview().then(({ computers, grants }) => wechatChannelSummary(computers, grants)),
  phone: () => loadPhoneOverview().then((overview) => phoneChannelSummary(devicesOf(overview))),
}

export function ChannelCards({ channels }: { channels: Channel[] }) {
  return (
    <div className="kv-channel-pairs">
      {channels.map((channel) => (
        <ChannelCard key={channel} channel={channel} />
      ))}
    </div>
  )
}

function ChannelCard({ channel }: { channel: Channel }) {
  const t = useTranslate()
  const go = useKovraNav((nav) => nav.go)
  const { data: summary, error } = useResource(`conn-${channel}-card`, SUMMARIES[channel])
  const Icon = CHANNEL_ICONS[channel]
  return (
    <button type="button" className="kv-card kv-card-pad kv-channel" onClick={() => go(connectionsRoute(channel))}>
      <span className="kv-tile kv-tone-gray">
        <Icon />
      </span>
      <span className="kv-row-main grid gap-1">
        <b className="kv-card-title">{t(`conn.ch.${channel}`)}</b>
        <span className="kv-hint">{t(`conn.ch.${channel}Hint`)}</span>
        <span className={!summary && error ? 'kv-text-red' : undefined}>
          {summary ? channelSummaryText(channel, summary, t) : (error ?? t('conn.ch.loading'))}
        </span>
      </span>
      <span className="kv-more">
        {t('conn.ch.open')}
        <IconChevronRight />
      </span>
    </button>
  )
}
