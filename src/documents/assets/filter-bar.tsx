import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { AssetListName } from '@/core/api/knowledge/assets'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import {
  type AssetFilters,
  DATED_ASSET_LISTS,
  EMPTY_ASSET_FILTERS,
  SCOPE_TYPE_LISTS,
  validFilterId,
  visibleProjectsForFilter,
} from '@/core/rules/knowledge/assets'
import { DateTimePicker } from '@/ui/forms/date-time-picker'
import { SearchField } from '@/ui/forms/search-field'
import { Select } from '@/ui/forms/select'
import { Checkbox } from '@/ui/forms/toggle'
import { useSettled } from '@/ui/use-settled'

const SEARCH_DELAY_MS = 250
const SCOPE_TYPES = ['company', 'department', 'position', 'project'] as const

/** `chosen` is what the bar shows; `filters` is what the list asks for, a moment after the last key. */
export function useAssetFilters(isManager: boolean) {
  const [typed, setTyped] = useState(EMPTY_ASSET_FILTERS)
  const projects = useResource('assets:projects', async () =>
    (await extendedApi.projects('all')).rows.map(({ project, status }) => ({
      ...project,
      archived: status === 'archived',
    })),
  ).data
  const departments = useResource(isManager ? 'assets:org' : null, async () =>
    (await extendedApi.org()).departments.map(({ id, name, archivedAt }) => ({
      id,
      name,
      archived: Boolean(archivedAt),
    })),
  ).data

  const chosen = {
    ...typed,
    projectId: validFilterId(typed.projectId, projects),
    departmentId: validFilterId(typed.departmentId, departments),
  }
  const filters = { ...chosen, q: useSettled(typed.q.trim(), SEARCH_DELAY_MS) }
  return {
    chosen,
    filters,
    projects,
    departments,
    change: (change: Partial<AssetFilters>) => setTyped({ ...chosen, ...change }),
  }
}

export function FilterBar({
  list,
  chosen,
  projects,
  departments,
  change,
}: ReturnType<typeof useAssetFilters> & { list: AssetListName }) {
  const t = useTranslate()
  const optionsOf = (all: typeof departments, selectedId: string) =>
    visibleProjectsForFilter(all ?? [], selectedId).map(({ id, name, archived }) => ({
      value: id,
      label: archived ? t('as.filter.archivedOption', { name }) : name,
    }))
  const select = (
    name: 'projectId' | 'departmentId' | 'scopeType',
    label: string,
    all: string,
    options: { value: string; label: string }[],
  ) => (
    <Select
      inputSize="sm"
      ariaLabel={label}
      value={chosen[name]}
      options={[{ value: '', label: all }, ...options]}
      onValueChange={(value) => change({ [name]: value })}
    />
  )
  const day = (name: 'fromDay' | 'toDay', label: string) => (
    <DateTimePicker
      mode="date"
      allowClear
      className="kv-input-small"
      ariaLabel={label}
      placeholder={label}
      value={chosen[name]}
      onChange={(picked) => change({ [name]: picked.slice(0, 10) })}
    />
  )

  return (
    <search className="kv-asset-filters">
      <SearchField label={t('as.search')} value={chosen.q} onValueChange={(q) => change({ q })} />
      {select('projectId', t('as.filter.project'), t('as.filter.allProjects'), optionsOf(projects, chosen.projectId))}
      {departments &&
        select(
          'departmentId',
          t('as.filter.department'),
          t('as.filter.allDepartments'),
          optionsOf(departments, chosen.departmentId),
        )}
      {SCOPE_TYPE_LISTS.includes(list) &&
        select(
          'scopeType',
          t('as.filter.scope'),
          t('as.filter.allScopes'),
          SCOPE_TYPES.map((value) => ({ value, label: t(`kn.scope.${value}`) })),
        )}
      {DATED_ASSET_LISTS.includes(list) && (
        <span>
          {day('fromDay', t('as.filter.from'))}–{day('toDay', t('as.filter.to'))}
        </span>
      )}
      {list === 'task-history' && (
        <Checkbox
          label={t('as.filter.cancelled')}
          checked={chosen.includeCancelled}
          onCheckedChange={(includeCancelled) => change({ includeCancelled })}
        />
      )}
    </search>
  )
}
