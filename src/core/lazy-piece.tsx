import { type ComponentType, type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { errorMessage, isChunkLoadError, OutdatedPageError } from './errors'
import { translate } from './i18n'
import { reloadIfReleased } from './new-release'
import { loadOnce } from './once'
import { useStatusToast } from './stores/status-toast'
import { onEvent } from './transport/events'

interface LazyOptions<Props> {
  /** Holds the piece's place while its code is on its way, and after a failure. */
  standIn?(props: Props): ReactNode
  /** The code can't be fetched. By default it throws, to the next error boundary: right only for a whole screen. */
  onFailure?(error: unknown, props: Props): void
}

function rethrow(error: unknown): never {
  throw error
}

export function toastLoadFailure(error: unknown): void {
  useStatusToast.getState().show(translate('common.loadFailed', { error: errorMessage(error) }))
}

/** For a small piece whose stand-in says enough in an outage, but not that only a reload brings it. */
export function toastIfOutdated(error: unknown): void {
  if (error instanceof OutdatedPageError) toastLoadFailure(error)
}

/**
 * A component whose code loads on first use, or earlier by `preload`. React's `lazy` holds its fallback for 300 ms
 * however fast the code arrives, and never asks again after a failure; this does neither.
 */
export function lazyPiece<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  { standIn, onFailure = rethrow }: LazyOptions<Props> = {},
) {
  let loaded: ComponentType<Props> | undefined
  const fetchCode = loadOnce(async () => (loaded = await load()))

  function Piece(props: Props) {
    const [Content, setContent] = useState(() => loaded)
    const fail = useEffectEvent((error: unknown) => {
      try {
        onFailure(error, props)
      } catch {
        // A boundary hears only what is thrown while drawing.
        setContent(() => rethrow(error))
      }
    })
    useEffect(() => {
      if (Content) return
      let isShown = true
      let stopWaiting = () => {}
      function fetchContent() {
        stopWaiting()
        stopWaiting = () => {}
        fetchCode().then(
          (content) => isShown && setContent(() => content),
          async (error) => {
            if (!isShown) return
            // The server is back: what failed may have failed for the outage.
            const waiting = onEvent('hello', fetchContent)
            stopWaiting = waiting
            const isOutdated = isChunkLoadError(error) && (await reloadIfReleased())
            if (isShown && stopWaiting === waiting) fail(isOutdated ? new OutdatedPageError() : error)
          },
        )
      }
      fetchContent()
      return () => {
        isShown = false
        stopWaiting()
      }
    }, [Content])
    return Content ? <Content {...props} /> : standIn?.(props)
  }

  // A failure is told when the piece is really wanted.
  Piece.preload = () => void fetchCode().catch(() => {})
  return Piece
}
