import { type ReactNode, useEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { IS_COARSE_POINTER, useKeyboardViewport } from '@/core/device/screen'
import { useWindowWidth } from '@/core/device/window-size'
import { useTranslate } from '@/core/i18n'
import { clampDockWidth, DOCK_MIN_WIDTH, type PanelPresentation } from '@/core/stores/computer-panel'
import { cssVars } from '@/ui/css-vars'
import { takeLostFocus, useInitialFocus, useReturnFocus } from '@/ui/layers/focus'
import { useLayerElement } from '@/ui/layers/layer'
import { ResizeHandle } from '@/ui/resize-handle'

interface WindowFrameProps {
  presentation: PanelPresentation
  dockWidth: number
  onResizeDock?(width: number): void
  children: ReactNode
}

/** The same element in every presentation, so that what is connected inside stays connected. */
export function WindowFrame({ presentation, dockWidth, onResizeDock, children }: WindowFrameProps) {
  const t = useTranslate()
  const isModal = presentation === 'fullscreen'
  const layer = useLayerElement(isModal)
  const frame = useRef<HTMLDivElement>(null)
  useInitialFocus(frame, isModal)
  const isShown = presentation !== 'minimized'
  useEffect(() => {
    // Back on the button that opened the window, the next space would open it again, and type the rest into a shell.
    if (isShown && !IS_COARSE_POINTER) return () => takeLostFocus(document.querySelector<HTMLElement>('.rich-input'))
  }, [isShown])
  useReturnFocus(isShown, layer)
  const windowWidth = useWindowWidth()
  const { top, height, keyboard } = useKeyboardViewport()

  useEffect(() => {
    if (!IS_COARSE_POINTER || !isModal) return
    // Safari zooms the page on a pinch whatever `touch-action` says, and leaves it scrolled after its keyboard.
    const stop = new AbortController()
    for (const type of ['gesturestart', 'gesturechange', 'gestureend'])
      document.addEventListener(type, (event) => event.preventDefault(), { signal: stop.signal })
    return () => {
      stop.abort()
      scrollTo(0, 0)
    }
  }, [isModal])

  return createPortal(
    <div
      ref={frame}
      role="dialog"
      aria-label={t('desktop.title')}
      aria-modal={isModal}
      tabIndex={-1}
      inert={presentation === 'minimized'}
      className="kovra-shell kv-computer-room"
      data-presentation={presentation}
      data-touch={IS_COARSE_POINTER || undefined}
      style={{ ...cssVars({ dock: `${dockWidth}px` }), ...(IS_COARSE_POINTER && keyboard && { top, height }) }}
    >
      <div className="kv-computer">{children}</div>
      {presentation === 'docked' && onResizeDock && (
        <ResizeHandle
          edge="left"
          label={t('desktop.resizeDock')}
          width={dockWidth}
          min={DOCK_MIN_WIDTH}
          max={clampDockWidth(windowWidth, windowWidth)}
          setWidth={onResizeDock}
        />
      )}
    </div>,
    layer,
  )
}
