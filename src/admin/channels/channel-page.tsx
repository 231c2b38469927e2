import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { Button } from '@/ui/button'
import { IconArrowLeft, IconChevronRight } from '@/ui/icons'
import { takeLostFocus } from '@/ui/layers/focus'
import type { Channel } from './channels'
import { PhoneChannelAdmin } from './phone/phone-channel-admin'
import { WechatChannelPage } from './wechat/wechat-channel-page'
import './channels.css'

export function ChannelPage({ channel, agentId }: { channel: Channel; agentId?: string }) {
  const t = useTranslate()
  const go = useKovraNav((nav) => nav.go)
  return (
    <div className="kv-channel-stack">
      <nav ref={takeLostFocus} tabIndex={-1} aria-label={t('conn.ch.back')} className="kv-trail kv-channel-trail">
        <Button
          variant="ghost"
          size="small"
          icon={<IconArrowLeft />}
          onClick={() => go({ name: 'admin', tab: 'connections' })}
        >
          {t('conn.ch.back')}
        </Button>
        <IconChevronRight size={14} />
        <b>{t(`conn.ch.${channel}`)}</b>
      </nav>
      {channel === 'wechat' ? <WechatChannelPage agentId={agentId} /> : <PhoneChannelAdmin />}
    </div>
  )
}
