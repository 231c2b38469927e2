import { useEffect } from 'react'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { HANDOFF_POLL_MS } from '@/core/rules/inbox/credential-handoffs'
import { useFeatureFlag } from '@/core/stores/features'
import { usePoll } from '@/core/use-poll'
import { Card, CardHead } from '@/ui/card'
import { IconLink } from '@/ui/icons'
import { Loaded } from '@/ui/loaded'
import { EmptyState } from '@/ui/states'
import { ConnectorCard } from './connector-card'

async function loadHandoffs() {
  const [{ requests }, { assignees }] = await Promise.all([
    extendedApi.handoffRequests(),
    extendedApi.handoffAssignees(),
  ])
  return { requests, assignees }
}

export function SystemConnectorsCard() {
  const t = useTranslate()
  const asked = useResource(useFeatureFlag('kovra_handoff_requests') ? 'kovra-handoffs' : null, loadHandoffs)
  const handoffs = asked.data && { ...asked.data, reload: asked.reload }
  const waiting = handoffs?.requests.length ?? 0
  // A request that leaves the list has ended the poll, and may have brought a credential.
  const list = useResource('kovra-connections', extendedApi.connections, { revision: waiting })

  // Entering a credential also closes the request for it.
  const reloadBoth = () => Promise.all([list.reload(), asked.reload()])
  usePoll(waiting > 0, HANDOFF_POLL_MS, reloadBoth)
  useEffect(() => {
    if (waiting === 0) return
    window.addEventListener('focus', reloadBoth)
    return () => window.removeEventListener('focus', reloadBoth)
  })

  return (
    <Card className="kv-admin-stack">
      <CardHead icon={<IconLink />} title={t('conn.systemsCard')} />
      <p className="kv-hint">{t('conn.hint')}</p>
      <Loaded resource={list} rows={3}>
        {({ connections }) =>
          connections.length === 0 ? (
            <EmptyState icon={<IconLink />}>{t('conn.empty')}</EmptyState>
          ) : (
            connections.map((connection) => (
              <ConnectorCard key={connection.id} connection={connection} handoffs={handoffs} onChanged={reloadBoth} />
            ))
          )
        }
      </Loaded>
    </Card>
  )
}
