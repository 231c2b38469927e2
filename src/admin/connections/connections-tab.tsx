import type { ReactNode } from 'react'
import { useTranslate } from '@/core/i18n'
import { useFeatureFlag } from '@/core/stores/features'
import { Card } from '@/ui/card'
import { EmptyState } from '@/ui/states'
import { ChannelCards } from '../channels/channel-cards'
import { ChannelPage } from '../channels/channel-page'
import { useEnabledChannels } from '../channels/channels'
import { SystemConnectorsCard } from './system-connectors-card'

/** What the company's digital employees may reach outside the product. */
export function ConnectionsTab({ channel, agentId }: { channel?: string; agentId?: string }) {
  const t = useTranslate()
  const connectorsOn = useFeatureFlag('kovra_connectors')
  const channels = useEnabledChannels()
  const opened = channels.find((each) => each === channel)
  if (opened) return <ChannelPage channel={opened} agentId={agentId} />
  if (!connectorsOn && channels.length === 0) {
    return (
      <Card>
        <EmptyState>{t('conn.off')}</EmptyState>
      </Card>
    )
  }
  return (
    <>
      {connectorsOn && (
        <Group title={t('conn.group.systems')} hint={t('conn.group.systemsHint')}>
          <SystemConnectorsCard />
        </Group>
      )}
      {channels.length > 0 && (
        <Group title={t('conn.group.channels')} hint={t('conn.group.channelsHint')}>
          <ChannelCards channels={channels} />
        </Group>
      )}
    </>
  )
}

function Group({ title, hint, children }: { title: string; hint: string; children: ReactNode }) {
  return (
    <section className="kv-admin-stack" aria-label={title}>
      <header className="pl-1.5">
        <h2 className="kv-card-title">{title}</h2>
        <p className="kv-hint">{hint}</p>
      </header>
      {children}
    </section>
  )
}
