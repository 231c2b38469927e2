import type { ReactNode } from 'react'
import { useTranslate } from '@/core/i18n'
import { useFeatureFlag } from '@/core/stores/features'
import { Card } from '@/ui/card'
import { EmptyState } from '@/ui/states'
import { SystemConnectorsCard } from './system-connectors-card'

/** What the company's digital employees may reach outside the product. */
export function ConnectionsTab(_route: { channel?: string; agentId?: string }) {
  const t = useTranslate()
  const connectorsOn = useFeatureFlag('kovra_connectors')
  if (!connectorsOn) {
    return (
      <Card>
        <EmptyState>{t('conn.off')}</EmptyState>
      </Card>
    )
  }
  return (
    <Group title={t('conn.group.systems')} hint={t('conn.group.systemsHint')}>
      <SystemConnectorsCard />
    </Group>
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
