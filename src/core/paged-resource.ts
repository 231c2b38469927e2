import { useRef } from 'react'
import { type Resource, useResource } from './resource'

export interface PagedResource<Page> extends Resource<Page[]> {
  /** Whether another page follows the last one. */
  hasMore: boolean
  /** Adds the page after the last one; `reload` reads all that are held anew. A failure keeps them. */
  loadMore(): void
}

/** A resource that is read a page at a time. It never refreshes unasked: the reader would lose their place. */
export function usePagedResource<Page>(
  key: string | null,
  loadAfter: (last: Page | undefined) => Promise<Page>,
  isFollowed: (page: Page) => unknown,
): PagedResource<Page> {
  const fresh = { key, held: [] as Page[], count: 1 }
  /** The pages that the next load adds to, and how many there are to be. After a failure the reconnect tries it again. */
  const plan = useRef(fresh)
  const hasMoreThan = (pages: Page[]) => pages.slice(-1).some(isFollowed)
  async function load() {
    const { held, count } = plan.current.key === key ? plan.current : fresh
    const pages = [...held]
    do pages.push(await loadAfter(pages.at(-1)))
    while (pages.length < count && hasMoreThan(pages))
    return pages
  }
  const resource = useResource(key, load, { refreshOnHello: false })
  const shown = resource.data ?? []
  function loadUpTo(count: number, held: Page[]) {
    plan.current = { key, held, count }
    return resource.reload()
  }
  return {
    ...resource,
    hasMore: hasMoreThan(shown),
    reload: () => loadUpTo(shown.length, []),
    loadMore: () => void loadUpTo(shown.length + 1, shown),
  }
}
