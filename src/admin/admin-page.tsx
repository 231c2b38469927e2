import { type ReactNode, useEffect, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { adminPageParams } from '@/core/navigation/pages'
import { preloadSlot, Slot } from '@/core/registry'
import { type AdminTabKey, adminTabsFor, mobileAdminTab } from '@/core/rules/company/admin-tabs'
import { isCompanyManager } from '@/core/rules/company/roles'
import { oneOf } from '@/core/rules/values'
import type { Slots } from '@/core/slots'
import { useCompanyRole } from '@/core/stores/company-role'
import { useFeatureFlag, useSelfProvisioned } from '@/core/stores/features'
import { useParticipants } from '@/core/stores/participants'
import { Button } from '@/ui/button'
import { Card } from '@/ui/card'
import { Hero } from '@/ui/hero'
import { IconLock, IconPlus } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { Tabs } from '@/ui/tabs'
import { AdminAuditTab } from './audit/audit-tab'
import { ConnectionsTab } from './connections/connections-tab'
import { EmployeesTab } from './employees/employees-tab'
import { OrgTab } from './org/org-tab'
import { ConversationOversightTab } from './oversight/oversight-tab'
import { PoliciesTab } from './policies/policies-tab'
import { RuntimeTab } from './runtime/runtime-tab'
import { UsageTab } from './usage/usage-tab'
import './admin.css'

/** Where owners and admins run their company. */
export function AdminPage(props: Slots['AdminPage']) {
  const t = useTranslate()
  const isManager = isCompanyManager(useCompanyRole())
  return (
    <div className="kv-view kv-scroll kv-steady kv-admin">
      {isManager ? (
        <Console {...props} />
      ) : (
        <Card>
          <EmptyState icon={<IconLock />}>{t('adm.noAccess')}</EmptyState>
        </Card>
      )}
    </div>
  )
}

function Console({ mobile = false, ...asked }: Slots['AdminPage']) {
  const t = useTranslate()
  const [hires, setHires] = useState(0)
  const [hireOpen, setHireOpen] = useState(false)
  useEffect(() => {
    // Cards that stand above others, which would jump when the code arrives.
    preloadSlot('ManagedGatewayNotice')
    preloadSlot('BudgetsPanel')
  }, [])
  const canHire = useSelfProvisioned() && !mobile
  const offered = adminTabsFor({
    connectorsOn: useFeatureFlag('kovra_connectors'),
    wechatOn: useFeatureFlag('kovra_wechat'),
    phoneOn: useFeatureFlag('kovra_phone'),
    oversightOn: useFeatureFlag('kovra_agent_chat_oversight'),
    mobile,
  })
  const { tab, channel, agentId } = adminPageParams(asked.tab, asked.channel, asked.agentId)
  const active = oneOf(offered, mobile ? mobileAdminTab(tab) : tab, 'employees')

  const content: Record<AdminTabKey, ReactNode> = {
    employees: <EmployeesTab hires={hires} />,
    org: <OrgTab readOnly={mobile} />,
    policies: <PoliciesTab />,
    runtime: <RuntimeTab />,
    connections: <ConnectionsTab channel={channel} agentId={agentId} />,
    usage: <UsageTab mobile={mobile} />,
    conversations: <ConversationOversightTab mobile={mobile} />,
    audit: <AdminAuditTab />,
  }
  const hire = canHire && (
    <Button variant="primary" icon={<IconPlus />} onClick={() => setHireOpen(true)}>
      {t('emp.hire')}
    </Button>
  )

  function onHired() {
    void useParticipants.getState().refresh()
    setHires(hires + 1)
  }

  return (
    <>
      <Hero slogan={t('adm.slogan')} right={hire}>
        <h1>{t('adm.title')}</h1>
        <p>{t('adm.subtitle')}</p>
      </Hero>
      <Tabs<AdminTabKey>
        label={t('adm.title')}
        tabs={offered.map((key) => ({ key, label: t(`adm.tab.${key}`) }))}
        active={active}
        onChange={(tab) => useKovraNav.getState().replace({ name: 'admin', tab })}
      />
      {content[active]}
      {hireOpen && (
        <Slot name="AgentEditorDialog" props={{ agent: null, onSaved: onHired, onClose: () => setHireOpen(false) }} />
      )}
    </>
  )
}
