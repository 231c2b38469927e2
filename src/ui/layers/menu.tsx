import type { Placement } from '@floating-ui/react'
import { type ReactNode, useState } from 'react'
import { Layer } from './layer'
import type { ContextMenuItem } from './menu-item'
import { onDemand } from './on-demand'
import type { Point } from './placement'
import { usePopover } from './popover'

const MenuPanel = onDemand(async () => (await import('./menu-panel')).MenuPanel)

interface MenuProps {
  items: ContextMenuItem[]
  label?: string
}

/** The menu of a right click, at a point of the window. Whoever draws it takes it away on `onClose`. */
export function ContextMenu({ x, y, ...menu }: MenuProps & Point & { onClose: () => void }) {
  return (
    <Layer onClose={menu.onClose}>
      <MenuPanel {...menu} anchor={{ x, y }} gap={0} flips={false} focus="panel" />
    </Layer>
  )
}

interface DropdownProps extends MenuProps {
  placement?: Placement
  /** Draws the button that opens the menu, with these properties spread on it. */
  children: (trigger: ReturnType<typeof usePopover>['trigger']) => ReactNode
}

export function Menu({ children, ...menu }: DropdownProps) {
  const { anchor, trigger, close } = usePopover('menu', MenuPanel.preload)
  return (
    <>
      {children(trigger)}
      {anchor && <OpenMenu {...menu} anchor={anchor} onClose={close} />}
    </>
  )
}

function OpenMenu(menu: Omit<DropdownProps, 'children'> & { anchor: HTMLElement; onClose: () => void }) {
  const [byKeyboard] = useState(() => menu.anchor.matches(':focus-visible'))
  return (
    <Layer onClose={menu.onClose} opener={menu.anchor}>
      <MenuPanel {...menu} focus={byKeyboard ? 'item' : 'panel'} />
    </Layer>
  )
}
