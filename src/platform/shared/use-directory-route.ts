import { useEffect, useEffectEvent, useState } from 'react'
import type { Page } from '@/core/api/platform/companies'
import { useResource } from '@/core/resource'
import { navigateConsole, useRouteChange } from '../routing/navigation'
import type { ConsoleRoute } from '../routing/route'

type Filters = readonly { key: string }[]

function directoryQuery(route: ConsoleRoute, filters: Filters, defaultFilter: string, limit: number) {
  const offset = ((route.pageNumber ?? 1) - 1) * limit
  return {
    q: route.search?.trim() ?? '',
    filter: filters.find(({ key }) => key === route.filter)?.key ?? defaultFilter,
    offset: offset > 0 && Number.isSafeInteger(offset) ? offset : 0,
    limit,
  }
}

/** A list's search. It reaches the address after a pause: some browsers refuse a rewrite at every keystroke. */
export function useRouteSearch(route: ConsoleRoute, pauseMs: number) {
  const [draft, setDraft] = useState<string | null>(null)
  const write = useEffectEvent((search: string) => {
    navigateConsole({ ...route, search, pageNumber: undefined }, { replace: true })
    setDraft(null)
  })
  useEffect(() => {
    if (draft === null) return
    const timer = setTimeout(write, draft ? pauseMs : 0, draft)
    return () => clearTimeout(timer)
  }, [draft, pauseMs])
  useRouteChange(() => setDraft(null))

  const search = draft ?? route.search ?? ''
  return { search, onSearch: setDraft, settled: search.trim() === (route.search?.trim() ?? '') }
}

/** A list whose search, filter and page live in the address, so that Back and a reload show the same rows. */
export function useDirectoryRoute<Answer extends Page<unknown>>(
  route: ConsoleRoute,
  filters: Filters,
  defaultFilter: string,
  pageSize: number,
  loader: (query: ReturnType<typeof directoryQuery>) => Promise<Answer>,
) {
  const { search, onSearch, settled } = useRouteSearch(route, 180)
  const query = directoryQuery(route, filters, defaultFilter, pageSize)
  const { data, error, loading, reload } = useResource(settled ? JSON.stringify([route.page, query]) : null, () =>
    loader(query),
  )

  const answeredPage = data && data.offset !== query.offset && Math.floor(data.offset / data.limit) + 1
  useEffect(() => {
    if (answeredPage) navigateConsole({ ...route, pageNumber: answeredPage }, { replace: true })
  }, [answeredPage, route])

  return {
    data,
    error: error && data ? `刷新失败，当前显示上次读取的结果。${error}` : error,
    loading: loading || !settled,
    reload,
    search,
    filter: query.filter,
    onSearch,
    onFilter: (key: string) =>
      navigateConsole({ ...route, search, filter: key === defaultFilter ? undefined : key, pageNumber: undefined }),
    onPage: (pageNumber: number) => navigateConsole({ ...route, pageNumber }),
  }
}
