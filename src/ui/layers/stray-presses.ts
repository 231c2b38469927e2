import { IS_COARSE_POINTER } from '@/core/device/screen'

const TYPES = ['mousedown', 'click', 'dblclick'] as const

/**
 * A second quick press means what the first one hit. When that has gone or is covered by then, the press would fall on
 * whatever came under the pointer: the next request would be approved too, or the dialog just opened would close.
 * Fingers press twice only where they mean it.
 */
export function ignoreStrayPresses(): void {
  if (IS_COARSE_POINTER) return
  let hit: Element | null = null

  function keepToFirstHit(event: MouseEvent) {
    const { type, detail, target } = event
    if (!(target instanceof Element)) return
    if (detail > 1 && hit && !(hit.isConnected && layerOf(hit) === layerOf(target))) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (type === 'mousedown') hit = target.closest('button, a, [role]')
  }
  for (const type of TYPES) addEventListener(type, keepToFirstHit, true)
}

const layerOf = (element: Element) => element.closest('.kv-layer')
