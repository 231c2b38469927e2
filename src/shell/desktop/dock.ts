import { useWindowSize } from '@/core/device/window-size'
import { canDock, clampDockWidth, useComputerPanel } from '@/core/stores/computer-panel'

const NARROW_BELOW_PX = 1180
const COMPACT_BELOW_PX = 760

/** How much room the computer panel, docked at the window's right edge, leaves to the shell. */
export function useDock() {
  const wanted = useComputerPanel((panel) => (panel.session && panel.presentation === 'docked' ? panel.dockWidth : 0))
  // Without a panel the size is nothing to the shell, and resizing must not redraw it.
  const windowWidth = useWindowSize((width) => (wanted && canDock(width) ? width : 0))
  const width = windowWidth && clampDockWidth(wanted, windowWidth)
  const docked = width > 0
  const free = windowWidth - width
  return { width, docked, narrow: docked && free < NARROW_BELOW_PX, compact: docked && free < COMPACT_BELOW_PX }
}
