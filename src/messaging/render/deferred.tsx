import { type ComponentType, type ReactNode, useEffect, useState } from 'react'
import { loadOnce } from '@/ui/markdown/load-once'
import { loadGrammar } from '@/ui/markdown/parse'

const PREFETCH_AFTER_MS = 1500

const waiting: (() => unknown)[] = [() => loadGrammar().catch(() => {})]

/**
 * A rare piece of a message, whose code isn't needed to begin chatting. `standIn` holds its place until the code
 * is there, and for good when it can't be fetched: `lazy` would take the whole conversation down.
 */
export function deferred<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  standIn: (props: Props) => ReactNode = () => null,
) {
  let loaded: ComponentType<Props> | undefined
  const loadCode = loadOnce(async () => (loaded = await load()))
  const fetchCode = () => loadCode().catch(() => undefined)
  waiting.push(fetchCode)

  return function Deferred(props: Props) {
    const [Piece, setPiece] = useState(() => loaded)
    useEffect(() => {
      if (!Piece) void fetchCode().then((piece) => setPiece(() => piece))
    }, [Piece])
    return Piece ? <Piece {...props} /> : standIn(props)
  }
}

/** Soon after the first messages are drawn, so that a row that scrolls into view later has its height at once. */
export function prefetchDeferred(): void {
  for (const fetchCode of waiting.splice(0)) setTimeout(fetchCode, PREFETCH_AFTER_MS)
}
