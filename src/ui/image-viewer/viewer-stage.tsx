import { type KeyboardEvent, useRef } from 'react'
import { IS_DESKTOP_SHELL, TITLEBAR_INSET_PX } from '@/core/device/surface'
import { useBaseTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { IconButton } from '../button'
import { cssVars } from '../css-vars'
import { IconClose, IconCopy, IconDownload, IconMinus, IconPlus, IconUndo } from '../icons'
import { runKeyAction } from '../keyboard'
import { useInitialFocus } from '../layers/focus'
import { useFlash } from '../use-flash'
import { copyImage, downloadImage, type ViewerNotice } from './image-actions'
import type { ImageViewerProps } from './image-viewer'
import { useZoom } from './zoom'
import './image-viewer.css'

// Clear of the desktop app's title bar and of the window buttons of macOS.
const VIEWER_TOP_OFFSET = IS_DESKTOP_SHELL ? 56 : 20
const VIEWER_LEFT_OFFSET = TITLEBAR_INSET_PX ? TITLEBAR_INSET_PX + 12 : 20
const NOTICE_MS = 1600

export function ViewerStage({ src, name, downloadSrc, onClose }: ImageViewerProps) {
  const t = useBaseTranslate()
  const stage = useRef<HTMLDivElement>(null)
  const { picture, ...zoom } = useZoom()
  const [notice, setNotice] = useFlash<ViewerNotice>(NOTICE_MS)
  const title = name || t('imageView.fileFallback')
  useInitialFocus(stage)

  function onKeyDown(event: KeyboardEvent) {
    // With Ctrl or ⌘, the same keys zoom the browser.
    if (event.ctrlKey || event.metaKey) return
    runKeyAction(event, { '+': zoom.zoomIn, '=': zoom.zoomIn, '-': zoom.zoomOut, _: zoom.zoomOut, 0: zoom.reset })
  }

  return (
    <div
      ref={stage}
      role="dialog"
      aria-modal
      aria-label={title}
      tabIndex={-1}
      className="kovra-shell dark kv-viewer"
      style={cssVars({ top: `${VIEWER_TOP_OFFSET}px`, left: `${VIEWER_LEFT_OFFSET}px` })}
      onKeyDown={onKeyDown}
      onClick={(event) => event.target === event.currentTarget && onClose()}
    >
      <img src={src} alt={title} draggable={false} {...picture} />
      {name && <p className="kv-popover kv-viewer-name kv-cut">{name}</p>}
      <ImageViewerToolbar
        {...zoom}
        copy={() => copyImage(src).then(setNotice)}
        download={() => downloadImage(src, title, downloadSrc).then((outcome) => setNotice(outcome ?? null))}
        close={onClose}
      />
      <Slot name="LiveMiniBar" props={{ conversationId: null, onComeBack: onClose }} />
      <div role="status" className="kv-status-line">
        {notice && <p className="kv-toast">{t(notice)}</p>}
      </div>
    </div>
  )
}

type Tool = 'zoomOut' | 'zoomIn' | 'reset' | 'copy' | 'download' | 'close'

function ImageViewerToolbar({ scale, ...on }: { scale: number } & Record<Tool, () => void>) {
  const t = useBaseTranslate()
  return (
    <div className="kv-popover kv-viewer-tools">
      <IconButton label={t('imageView.zoomOut')} onClick={on.zoomOut}>
        <IconMinus />
      </IconButton>
      <span>{Math.round(scale * 100)}%</span>
      <IconButton label={t('imageView.zoomIn')} onClick={on.zoomIn}>
        <IconPlus />
      </IconButton>
      <IconButton label={t('imageView.reset')} onClick={on.reset}>
        <IconUndo />
      </IconButton>
      <hr />
      <IconButton label={t('imageView.copyImage')} onClick={on.copy}>
        <IconCopy />
      </IconButton>
      <IconButton label={t('imageView.download')} onClick={on.download}>
        <IconDownload />
      </IconButton>
      <hr />
      <IconButton label={t('imageView.close')} onClick={on.close}>
        <IconClose />
      </IconButton>
    </div>
  )
}
