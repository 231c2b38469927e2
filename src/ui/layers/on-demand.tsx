import type { ComponentType } from 'react'
import { lazyPiece, toastLoadFailure } from '@/core/lazy-piece'

/** A layer's content whose code loads on the first opening. Code that can't be fetched closes the layer and says so. */
export const onDemand = <Props extends { onClose: () => void }>(load: () => Promise<ComponentType<Props>>) =>
  lazyPiece(load, {
    onFailure(error, { onClose }) {
      toastLoadFailure(error)
      onClose()
    },
  })
