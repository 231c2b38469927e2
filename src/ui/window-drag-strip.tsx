import { IS_DESKTOP_SHELL } from '@/core/device/surface'

/** The desktop app has no title bar of the system's: this strip along the top of its parent moves the window. */
export const WindowDragStrip = () => (IS_DESKTOP_SHELL ? <div className="kv-drag-strip" aria-hidden /> : null)
