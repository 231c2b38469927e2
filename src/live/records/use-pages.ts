import { usePagedResource } from '@/core/paged-resource'

/** A list that loads a page at a time, each after the last item so far. A full page means that more may follow. */
export function usePages<Item>(pageSize: number, loadAfter: (last: Item | undefined) => Promise<Item[]>) {
  const { data, error, loading, hasMore, loadMore } = usePagedResource<Item[]>(
    'pages',
    (page) => loadAfter(page?.at(-1)),
    (page) => page.length >= pageSize,
  )
  const settled = error === null ? 'ready' : 'error'
  return {
    items: data?.flat() ?? [],
    phase: loading ? 'loading' : settled,
    hasMore,
    loadMore,
  } as const
}

export type Pages<Item> = ReturnType<typeof usePages<Item>>
