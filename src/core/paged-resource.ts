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
  /** The pages that the next load adds to. After a failure they stay, for the reconnect that tries it again. */
  const continued = useRef({ key, pages: [] as Page[] })
  async function load() {
    const earlier = continued.current.key === key ? continued.current.pages : []
    const pages = [...earlier, await loadAfter(earlier.at(-1))]
    continued.current = { key, pages: [] }
    return pages
  }
  const resource = useResource(key, load, { refreshOnHello: false })
  function loadFrom(pages: Page[]) {
    continued.current = { key, pages }
    return resource.reload()
  }
  return { ...resource, reload: () => loadFrom([]), loadMore: () => void loadFrom(resource.data ?? []) }
}
