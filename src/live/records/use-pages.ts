import { useCallback, useEffect, useRef, useState } from 'react'
import { useLatest } from '@/ui/use-latest'

/** A list that loads a page at a time, each after the last item so far. A full page means that more may follow. */
export function usePages<Item>(pageSize: number, loadAfter: (last: Item | undefined) => Promise<Item[]>) {
  const [state, setState] = useState({
    items: [] as Item[],
    phase: 'loading' as 'loading' | 'ready' | 'error',
    hasMore: false,
  })
  const loader = useLatest(loadAfter)
  const newest = useRef(0)

  const load = useCallback(
    async (items: Item[]) => {
      const request = ++newest.current
      setState((held) => ({ ...held, phase: 'loading' }))
      const page = await loader.current(items.at(-1)).catch(() => null)
      if (request !== newest.current) return
      if (page) setState({ items: [...items, ...page], phase: 'ready', hasMore: page.length >= pageSize })
      else setState((held) => ({ ...held, phase: 'error' }))
    },
    [loader, pageSize],
  )
  useEffect(() => void load([]), [load])

  return { ...state, loadMore: () => load(state.items) }
}

export type Pages<Item> = ReturnType<typeof usePages<Item>>
