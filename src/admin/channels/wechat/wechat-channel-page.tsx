import { loadWechatOverview, type WechatComputer } from '@/core/api/channels/wechat'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { useResource } from '@/core/resource'
import { Badge } from '@/ui/badge'
import { Card, CardHead } from '@/ui/card'
import { IconChevronRight, IconUsers } from '@/ui/icons'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { connectionsRoute, wechatGrantees } from '../channels'
import { WechatAccountsCard } from './accounts-card'
import { WechatEmployeeGrant } from './employee-grant'
import './wechat.css'

const nameOf = ({ agentName, agentId }: WechatComputer) => agentName ?? agentId

export function WechatChannelPage({ agentId }: { agentId?: string }) {
  const t = useTranslate()
  const replace = useKovraNav((nav) => nav.replace)
  const { data, error, reload } = useResource('conn-wechat-detail', loadWechatOverview)
  const rows = data?.computers.filter((computer) => computer.agentId) ?? []
  const selected = rows.find((computer) => computer.agentId === agentId)
  const grantees = wechatGrantees(data?.grants ?? [])

  function badgeOf({ instanceId, agentId }: WechatComputer) {
    if (!instanceId) return <Badge tone="gray">{t('conn.wx.unbound')}</Badge>
    if (!grantees.has(agentId ?? '')) return <Badge tone="amber">{t('conn.notGranted')}</Badge>
    return (
      <Badge tone="green" dot>
        {t('conn.granted')}
      </Badge>
    )
  }

  return (
    <>
      <WechatAccountsCard onChanged={reload} />
      <Card>
        <CardHead icon={<IconUsers />} title={t('conn.wx.grants')} />
        <p className="kv-hint mb-3">{t('conn.wx.grantsHint')}</p>
        {!data && (error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton />)}
        {data && rows.length === 0 && <EmptyState icon={<IconUsers />}>{t('conn.wx.noEmployees')}</EmptyState>}
        <div className="kv-wechat-grants">
          <div>
            {rows.map((computer) => (
              <button
                key={computer.computerId}
                type="button"
                className="kv-row kv-row-flush"
                aria-current={computer === selected}
                onClick={() => replace(connectionsRoute('wechat', computer.agentId))}
              >
                <span className="kv-row-main">
                  <b className="kv-row-title">{nameOf(computer)}</b>
                  <span className="kv-row-meta">{computer.computerName}</span>
                </span>
                {badgeOf(computer)}
                <IconChevronRight />
              </button>
            ))}
          </div>
          {agentId && selected && (
            <section key={`${agentId}:${selected.instanceId}`} className="kv-channel-stack">
              <h3 className="kv-card-title">{nameOf(selected)}</h3>
              <WechatEmployeeGrant agentId={agentId} onSaved={reload} />
            </section>
          )}
        </div>
      </Card>
    </>
  )
}
