import { useRef } from 'react'
import { type Resource, useResource } from './resource'

export interface PagedResource<Page> extends Resource<Page[]> {
  /** Whether another page follows the last one. */
  hasMore: boolean
  /** Adds the page after the last one; `reload` starts again from the first. A failure keeps what is held. */
  loadMore(): void
}

/** A resource that is read a page at a time. It never refreshes unasked: the reader would lose their place. */
export function usePagedResource<Page>(
  key: string | null,
  loadAfter: (last: Page | undefined) => Promise<Page>,
  isFollowed: (page: Page) => unknown,
): PagedResource<Page> {
  /** The pages that the next load adds to. After a failure the reconnect tries it again. */
  const plan = useRef({ key, held: [] as Page[] })
  async function load() {
    // Also when a key comes back that was shown before.
    if (plan.current.key !== key) plan.current = { key, held: [] }
    const { held } = plan.current
    return [...held, await loadAfter(held.at(-1))]
  }
  const resource = useResource(key, load, { refreshOnHello: false })
  const shown = resource.data ?? []
  function loadBehind(held: Page[]) {
    plan.current = { key, held }
    return resource.reload()
  }
  return {
    ...resource,
    hasMore: shown.slice(-1).some(isFollowed),
    reload: () => loadBehind([]),
    loadMore: () => void loadBehind(shown),
  }
}
