import { useRef } from 'react'
import { type Resource, useResource } from './resource'

export interface PagedResource<Page> extends Resource<Page[]> {
  /** Adds the page after the last one; `reload` starts again from the first. A failure keeps what is held. */
  loadMore(): void
}

/** A resource that is read a page at a time. It never refreshes unasked: the reader would lose their place. */
export function usePagedResource<Page>(
  key: string | null,
  loadAfter: (last: Page | undefined) => Promise<Page>,
): PagedResource<Page> {
  const continued = useRef<Page[]>([])
  async function load() {
    const earlier = continued.current
    continued.current = []
    return [...earlier, await loadAfter(earlier.at(-1))]
  }
  const resource = useResource(key, load, { refreshOnHello: false })
  return {
    ...resource,
    loadMore() {
      continued.current = resource.data ?? []
      resource.reload()
    },
  }
}
