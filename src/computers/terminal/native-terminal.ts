// The phone app's own terminal view, laid over the page where the widget stands.
import type { Grid } from '@/core/api/computers/terminal-wire'
import { phonePlugin } from '@/core/device/bridge'
import { type Bytes, fromBase64, fromUtf8, toBase64, utf8 } from '@/core/rules/bytes'
import { stripTerminalReplies } from './input'
import { LIVE_THEME } from './widget'

const MIN_FRAME_PX = 10

export type NativeTerminal = NonNullable<Awaited<ReturnType<typeof attachNativeTerminal>>>

interface NativeOwner {
  onInput(bytes: Bytes): void
  onGrid(): void
}

const ignore = () => {}

/** Nothing where the app has no such view, or it fails to attach. `signal` detaches it. */
export async function attachNativeTerminal(
  element: HTMLElement,
  fontSize: number,
  owner: NativeOwner,
  signal: AbortSignal,
) {
  const plugin = phonePlugin('KovraNativeTerminal')
  if (!plugin) return null
  let grid: Grid = { cols: 80, rows: 24 }
  const undos: (() => unknown)[] = []
  function detach() {
    for (const undo of undos.splice(0).reverse()) Promise.resolve().then(undo).catch(ignore)
  }

  function box() {
    const { x, y, width, height } = element.getBoundingClientRect()
    return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) }
  }
  function take({ cols, rows }: Grid) {
    grid = { cols, rows }
    if (!signal.aborted) owner.onGrid()
  }
  function place() {
    const frame = box()
    if (frame.width > MIN_FRAME_PX && frame.height > MIN_FRAME_PX) plugin?.setFrame(frame).then(take, ignore)
  }
  // It lies over the whole page, also over a dialog and over what shows once the window is put away.
  let isWanted = false
  function show() {
    const visible = isWanted && !element.closest('[inert]')
    plugin?.setVisible({ visible }).catch(ignore)
    if (visible) place()
  }
  function hear({ dataBase64 }: { dataBase64: string }) {
    const bytes = fromBase64(dataBase64)
    const text = fromUtf8(bytes)
    const typed = stripTerminalReplies(text)
    if (typed) owner.onInput(typed === text ? bytes : utf8(typed))
  }

  try {
    const { background, foreground } = LIVE_THEME
    take(await plugin.attach({ ...box(), fontSize, background, foreground }))
    undos.push(() => plugin.detach())
    const typing = await plugin.addListener('terminalData', hear)
    undos.push(() => typing.remove())
    const sizing = await plugin.addListener('terminalResize', take)
    undos.push(() => sizing.remove())
    signal.throwIfAborted()
  } catch {
    detach()
    return null
  }
  const sizes = new ResizeObserver(place)
  sizes.observe(element)
  undos.push(() => sizes.disconnect())
  const covers = new MutationObserver(show)
  covers.observe(document.body, { subtree: true, attributeFilter: ['inert'] })
  undos.push(() => covers.disconnect())
  window.addEventListener('resize', place, { signal })
  signal.addEventListener('abort', detach)

  return {
    grid: () => grid,
    write: (bytes: Uint8Array) => void plugin.write({ dataBase64: toBase64(bytes) }).catch(ignore),
    reset: () => void plugin.reset().catch(ignore),
    setVisible(visible: boolean) {
      isWanted = visible
      show()
    },
  }
}
