import { Layer } from '../layers/layer'
import { onDemand } from '../layers/on-demand'

export interface ImageViewerProps {
  src: string
  name?: string
  /** A separate address that answers with a download. */
  downloadSrc?: string | null
  onClose: () => void
}

const ViewerStage = onDemand(async () => (await import('./viewer-stage')).ViewerStage)

/** One picture over the whole window, to zoom, pan, copy and download. */
export function ImageViewer(props: ImageViewerProps) {
  return (
    <Layer modal onClose={props.onClose}>
      <ViewerStage {...props} />
    </Layer>
  )
}
