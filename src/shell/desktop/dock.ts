import { dockedWidth, useDockedSize } from '@/core/stores/computer-panel'

const NARROW_BELOW_PX = 1180
const COMPACT_BELOW_PX = 760

/** How much room the computer panel, docked at the window's right edge, leaves to the shell. */
export function useDock() {
  const width = useDockedSize(dockedWidth)
  const docked = width > 0
  // Without a panel the size is nothing to the shell, and resizing must not redraw it.
  const free = useDockedSize((windowWidth) => (docked ? windowWidth - width : 0))
  return { width, docked, narrow: docked && free < NARROW_BELOW_PX, compact: docked && free < COMPACT_BELOW_PX }
}
