import type { MouseEvent } from 'react'
import { flushSync } from 'react-dom'
import { IconButton } from '../button'
import { IconMore } from '../icons'
import { Layer } from '../layers/layer'
import type { ContextMenuItem } from '../layers/menu-item'
import { MenuPanel } from '../layers/menu-panel'
import { usePopover } from '../layers/popover'
import './console.css'

interface MoreMenuEntry {
  label: string
  onSelect(): void
  danger?: boolean
  disabled?: boolean
  /** A tooltip, to say why the entry is disabled. */
  hint?: string
}

/** "-" draws a line. */
export type MoreMenuItem = MoreMenuEntry | '-'

export function MoreMenu({ label, items, title }: { label: string; items: MoreMenuItem[]; title?: string }) {
  const { anchor, trigger, close } = usePopover('menu', () => {})

  function toggle(event: MouseEvent<HTMLElement>) {
    // The button often stands in a row that opens on a click.
    event.stopPropagation()
    trigger.onClick(event)
  }

  function choose(entry: MoreMenuEntry) {
    // The menu goes first: the action may block in the browser's own prompt.
    flushSync(close)
    anchor?.focus({ preventScroll: true })
    entry.onSelect()
  }

  const entries = items.flatMap((item, index): ContextMenuItem[] => {
    if (item === '-') return []
    const { label, disabled, danger: destructive, hint: tooltip } = item
    return [
      { label, disabled, destructive, tooltip, separated: items[index - 1] === '-', onSelect: () => choose(item) },
    ]
  })

  return (
    <>
      <IconButton label={label} {...trigger} onClick={toggle}>
        <IconMore />
      </IconButton>
      {anchor && (
        <Layer onClose={close} opener={anchor}>
          <div className="kv-more-menu">
            {/* The click that closes the menu must not open the row beneath it. */}
            <div aria-hidden className="fixed inset-0" onClick={close} />
            <MenuPanel
              anchor={anchor}
              placement="bottom-end"
              gap={6}
              items={entries}
              label={title ?? label}
              focus="item"
              onClose={close}
            />
          </div>
        </Layer>
      )}
    </>
  )
}
