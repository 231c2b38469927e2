import { type MouseEvent, useEffect, useEffectEvent, useState } from 'react'

/** A run of cells by their indexes; `moved` stays true when the pointer returns to where it began. */
interface DragSelection {
  first: number
  last: number
  moved: boolean
}

/**
 * A selection that begins with a press of the primary button and ends with its release anywhere in the window.
 * `cellAt` names the cell under the pointer, if there is one.
 */
export function useDragSelection(
  cellAt: (event: { clientY: number; target: EventTarget | null }) => number | undefined,
  onDone: (selection: DragSelection) => void,
) {
  const [drag, setDrag] = useState<{ anchor: number; end: number; moved: boolean } | null>(null)
  const selection = drag && {
    first: Math.min(drag.anchor, drag.end),
    last: Math.max(drag.anchor, drag.end),
    moved: drag.moved,
  }

  const move = useEffectEvent((event: globalThis.MouseEvent) => {
    const end = cellAt(event)
    if (end !== undefined) setDrag((held) => (held && held.end !== end ? { ...held, end, moved: true } : held))
  })
  const release = useEffectEvent((event: globalThis.MouseEvent) => {
    setDrag(null)
    if (!drag) return
    // The last movement may not be drawn yet.
    const end = cellAt(event) ?? drag.end
    const moved = drag.moved || end !== drag.anchor
    onDone({ first: Math.min(drag.anchor, end), last: Math.max(drag.anchor, end), moved })
  })
  const isDragging = drag !== null
  useEffect(() => {
    if (!isDragging) return
    window.addEventListener('mousemove', move)
    window.addEventListener('mouseup', release)
    return () => {
      window.removeEventListener('mousemove', move)
      window.removeEventListener('mouseup', release)
    }
  }, [isDragging])

  function onMouseDown(event: MouseEvent) {
    const anchor = cellAt(event)
    // On a Mac, Control and the primary button open the context menu, and no release follows.
    if (event.button !== 0 || event.ctrlKey || anchor === undefined) return
    if (!(event.target as Element).closest('button')) setDrag({ anchor, end: anchor, moved: false })
  }
  return { selection, onMouseDown }
}
