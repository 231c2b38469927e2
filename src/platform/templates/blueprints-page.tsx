import { SearchField } from '@/ui/forms/search-field'
import { IconCube } from '@/ui/icons'
import { PageHead, Toolbar } from '@/ui/page/page-head'
import { EmptyState } from '@/ui/states'
import { PlatformAdminApi } from '../api'
import { navigateConsole } from '../routing/navigation'
import type { ConsoleRoute } from '../routing/route'
import { useAnswer } from '../shared/hooks'
import { Shelf } from '../shared/shelf'
import { useRouteSearch } from '../shared/use-directory-route'
import { ConsoleView, LoadState, RefreshButton, StatusLine } from '../shared/widgets'
import { BlueprintCard } from './blueprint-card'
import { BlueprintDrawer } from './blueprint-drawer'
import { blueprintMatches, groupBlueprintVersions } from './blueprint-groups'

export function BlueprintsPage({ route }: { route: ConsoleRoute }) {
  const list = useAnswer(PlatformAdminApi.blueprints)
  const { search, onSearch } = useRouteSearch(route, 180)
  const groups = groupBlueprintVersions(list.data?.blueprints ?? [])
  const retiredCount = groups.filter(({ retired }) => retired).length
  const showsRetired = route.filter === 'retired'
  const listed = groups.filter(({ retired }) => showsRetired || !retired)
  const shown = listed.filter((group) => blueprintMatches(group, search))
  const here = { ...route, search }

  return (
    <ConsoleView>
      <PageHead
        title="数字员工模板"
        sub="点开模板看版本内容、对比版本、管理企业授权与在用员工。收回授权不影响已开通员工。"
      />
      <Toolbar end={<RefreshButton {...list} />}>
        <SearchField label="搜索模板" placeholder="岗位名称或模板 id" value={search} onValueChange={onSearch} />
        {retiredCount > 0 && (
          <button
            type="button"
            className="kv-chip"
            aria-pressed={showsRetired}
            onClick={() =>
              navigateConsole({ ...here, filter: showsRetired ? undefined : 'retired' }, { replace: true })
            }
          >
            显示已下线（{retiredCount}）
          </button>
        )}
      </Toolbar>
      {showsRetired && retiredCount > 0 && (
        <StatusLine>已下线的模板不能再用于交付新员工；已经开通的员工不受影响，授权记录保留。</StatusLine>
      )}
      <LoadState of={list} loading="正在加载模板…" />
      <Shelf>
        {shown.map((group) => (
          <BlueprintCard
            key={group.id}
            group={group}
            route={{ ...here, id: group.id, version: group.current.version }}
          />
        ))}
      </Shelf>
      {list.data && shown.length === 0 && (
        <EmptyState icon={<IconCube />}>
          {groups.length === 0 ? '尚未发布模板。' : listed.length > 0 ? '没有匹配的模板。' : '没有生效中的模板。'}
        </EmptyState>
      )}
      {route.id && <BlueprintDrawer route={route} list={list} group={groups.find(({ id }) => id === route.id)} />}
    </ConsoleView>
  )
}
