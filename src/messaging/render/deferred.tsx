import type { ComponentType, ReactNode } from 'react'
import { lazyPiece, toastIfOutdated } from '@/core/lazy-piece'
import { preloadParsers } from '@/ui/markdown/parse'

const PREFETCH_AFTER_MS = 1500

const waiting: (() => unknown)[] = [preloadParsers]

/**
 * A rare piece of a message, whose code isn't needed to begin chatting. `standIn` holds its place until the code
 * is there, and for good when it can't be fetched.
 */
export function deferred<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  standIn?: (props: Props) => ReactNode,
) {
  const Piece = lazyPiece(load, { standIn, onFailure: toastIfOutdated })
  waiting.push(Piece.preload)
  return Piece
}

/** Soon after the first messages are drawn, so that a row that scrolls into view later has its height at once. */
export function prefetchDeferred(): void {
  for (const fetchCode of waiting.splice(0)) setTimeout(fetchCode, PREFETCH_AFTER_MS)
}
