import { useState } from 'react'
import { needsComponentAttention } from '@/core/rules/platform/components'
import { oneOf } from '@/core/rules/values'
import { Button } from '@/ui/button'
import { confirmDialog } from '@/ui/console/confirm'
import { PageHead } from '@/ui/page/page-head'
import { PlatformAdminApi } from '../api'
import { refreshOverviewAlerts } from '../overview/use-overview-alerts'
import { linkTo, navigateConsole } from '../routing/navigation'
import { ComponentTabs, type ConsoleRoute } from '../routing/route'
import { useAction, useAnswer } from '../shared/hooks'
import { Breadcrumb, ConsoleView, LoadState, Outcome, PageTabs, RefreshButton, SectionCard } from '../shared/widgets'
import { CompatRowsTable } from './compat-rows-table'
import { ComponentComputersTable } from './component-computers-table'
import { ComponentReleasesTable } from './component-releases-table'
import { describeComponentError } from './errors'
import { AddCompatRowDialog, RegisterReleaseDialog, WithdrawReleaseDialog } from './release-dialogs'
import type { ComponentPanel, ComponentTabProps } from './tab-props'
import { ComputerComponentTargetDialog, PublishPreflightDialog } from './target-dialogs'

const TABLES = { versions: ComponentReleasesTable, compat: CompatRowsTable, computers: ComponentComputersTable }

export function ComponentPage({ route }: { route: ConsoleRoute }) {
  const { id = '' } = route
  const loaded = useAnswer(PlatformAdminApi.component, id)
  const action = useAction(describeComponentError)
  const [panel, setPanel] = useState<ComponentPanel | null>(null)
  const detail = loaded.data
  const tab = oneOf(ComponentTabs, route.tab, 'versions')
  const Table = TABLES[tab]

  function onDone(text: string) {
    setPanel(null)
    action.setNotice(text)
    action.setError(null)
    loaded.reload()
    refreshOverviewAlerts()
  }

  const act: ComponentTabProps['act'] = async (request, success, question) => {
    if (question && !(await confirmDialog(question))) return
    await action.run('act', () => request().then(() => onDone(success)))
  }

  const dialog = { id, onDone, onClose: () => setPanel(null) }
  return (
    <ConsoleView>
      <Breadcrumb link={linkTo({ page: 'components' })} label="软件组件" name={detail?.name} />
      <PageHead title={detail?.name ?? id} sub={<code>{id}</code>}>
        <RefreshButton {...loaded} />
        <Button variant="primary" onClick={() => setPanel({ kind: 'register' })}>
          登记新版本
        </Button>
      </PageHead>
      <LoadState of={loaded} loading="正在加载…" />
      <Outcome of={action} />
      <PageTabs
        label="组件"
        active={tab}
        onChange={(key) => navigateConsole({ page: 'component', id, tab: key })}
        tabs={[
          { key: 'versions', label: '版本' },
          { key: 'compat', label: '兼容', alert: Boolean(detail?.uncoveredClientVersions.length) },
          { key: 'computers', label: '电脑', alert: detail?.computers.some((each) => needsComponentAttention(each)) },
        ]}
      />
      {detail && (
        <SectionCard>
          <Table id={id} detail={detail} filter={route.filter} open={setPanel} act={act} />
        </SectionCard>
      )}
      {panel?.kind === 'register' && <RegisterReleaseDialog {...dialog} />}
      {panel?.kind === 'withdraw' && <WithdrawReleaseDialog {...dialog} release={panel.release} />}
      {detail && panel?.kind === 'publish' && (
        <PublishPreflightDialog {...dialog} detail={detail} release={panel.release} onPartlyDone={loaded.reload} />
      )}
      {detail && panel?.kind === 'compat' && <AddCompatRowDialog {...dialog} detail={detail} prefill={panel.prefill} />}
      {detail && panel?.kind === 'target' && (
        <ComputerComponentTargetDialog {...dialog} detail={detail} computer={panel.computer} />
      )}
    </ConsoleView>
  )
}
