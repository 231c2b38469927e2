import type { ComponentProps, ReactNode } from 'react'
import { joinClassNames } from '../class-names'
import { IconChevronRight } from '../icons'

/** One thing that can be done. The dropdown, the context menu and the phone's sheet all draw it. */
export interface ContextMenuItem {
  label: string
  icon?: ReactNode
  /** A second line, under the label. */
  description?: string
  hint?: string
  tooltip?: string
  disabled?: boolean
  destructive?: boolean
  /** Begins a new group: a line stands above it. */
  separated?: boolean
  onSelect?: () => void
  /** The pointer has reached it: the time to load what it opens. */
  onPoint?: () => void
  submenu?: ContextMenuItem[]
}

export const hasSubmenu = (item: ContextMenuItem) => Boolean(item.submenu?.length)

export function MenuItemButton({ item, ...button }: { item: ContextMenuItem } & ComponentProps<'button'>) {
  return (
    <>
      {item.separated && <hr />}
      <button
        type="button"
        role="menuitem"
        title={item.tooltip}
        disabled={item.disabled}
        aria-haspopup={hasSubmenu(item) ? 'menu' : undefined}
        className={joinClassNames('kv-menu-item', item.destructive && 'kv-menu-item-danger')}
        {...button}
        onPointerOver={item.onPoint}
      >
        <i aria-hidden>{item.icon}</i>
        <span className="kv-cut">
          {item.label}
          {item.description && <span className="kv-row-meta">{item.description}</span>}
        </span>
        {item.hint && <small>{item.hint}</small>}
        {hasSubmenu(item) && <IconChevronRight />}
      </button>
    </>
  )
}
