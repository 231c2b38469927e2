import type { Resource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { usableBlueprintVersions } from '@/core/rules/platform/blueprint-versions'
import { oneOf } from '@/core/rules/values'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { ConsoleTabs } from '@/ui/console/console-tabs'
import { ChoiceField } from '@/ui/console/fields'
import { EmptyState } from '@/ui/states'
import { navigateConsole, returnToList } from '../routing/navigation'
import { BlueprintTabKeys, type ConsoleRoute } from '../routing/route'
import { LoadState } from '../shared/widgets'
import { UpgradeBatchPanel } from './batches/upgrade-batch-panel'
import { BlueprintCompare } from './blueprint-compare'
import { BlueprintGrants } from './blueprint-grants'
import { type BlueprintGroup, pickBlueprintVersion, versionLabel, versionsOf } from './blueprint-groups'
import { BlueprintQuality } from './blueprint-quality'
import { BlueprintVersionView } from './blueprint-version-view'

const TAB_LABELS = {
  detail: '版本内容',
  compare: '版本对比',
  quality: '运行质量',
  grants: '企业授权',
  employees: '在用员工',
}
const BlueprintTabs = BlueprintTabKeys.map((key) => ({ key, label: TAB_LABELS[key] }))

interface BlueprintDrawerProps {
  route: ConsoleRoute
  list: Resource<unknown>
  group?: BlueprintGroup
}

export function BlueprintDrawer({ route, list, group }: BlueprintDrawerProps) {
  const close = () => returnToList({ page: 'blueprints', search: route.search, filter: route.filter })
  const shown = group && pickBlueprintVersion(group, route.version)
  if (!group || !shown)
    return (
      <ConsoleDrawer wide title="模板详情" onClose={close}>
        <LoadState of={list} loading="正在加载模板…" />
        {list.data !== null && !list.error && (
          <EmptyState hint="请核对链接或返回模板列表。">
            {group ? `「${group.current.name}」没有 v${route.version} 版本。` : '找不到这个模板。'}
          </EmptyState>
        )}
      </ConsoleDrawer>
    )

  const { id, current } = group
  const tab = oneOf(BlueprintTabKeys, route.tab, 'detail')
  const isActive = current.status === 'active'
  const go = (changes: Partial<ConsoleRoute>) => navigateConsole({ ...route, ...changes }, { replace: true })

  return (
    <ConsoleDrawer
      wide
      title={current.name}
      sub={dotted(id, tab === 'detail' && `正在查看 v${shown.version}`, `模板当前版本 ${versionLabel(current)}`)}
      bar={
        <div className="kv-shelf-tabs">
          <ConsoleTabs label="模板详情" tabs={BlueprintTabs} active={tab} onChange={(key) => go({ tab: key })} />
        </div>
      }
      onClose={close}
    >
      <div key={id} role="tabpanel" aria-label={TAB_LABELS[tab]} className="kv-console-form">
        {tab === 'detail' && (
          <>
            <ChoiceField
              label="版本"
              className="max-w-60"
              value={String(shown.version)}
              choices={versionsOf(group).map((each) => [
                String(each.version),
                dotted(versionLabel(each), each === current && '当前'),
              ])}
              onChange={(version) => go({ version: Number(version) })}
            />
            <BlueprintVersionView key={shown.version} row={shown} onChanged={list.reload} />
          </>
        )}
        {tab === 'compare' && (
          <BlueprintCompare
            group={group}
            fromVersion={route.fromVersion}
            to={shown.version}
            onPair={(fromVersion, version) => go({ fromVersion, version })}
          />
        )}
        {tab === 'quality' && <BlueprintQuality id={id} />}
        {tab === 'grants' && (
          <BlueprintGrants
            blueprint={current}
            usable={usableBlueprintVersions(versionsOf(group), id)}
            canGrant={isActive}
          />
        )}
        {tab === 'employees' && (
          <UpgradeBatchPanel
            id={id}
            target={isActive ? current.version : undefined}
            batchId={route.batchId}
            onBatch={(batchId) => go({ batchId })}
            onRan={list.reload}
          />
        )}
      </div>
    </ConsoleDrawer>
  )
}
