import { useInteractions, useListNavigation, useTypeahead } from '@floating-ui/react'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { runKeyAction } from '../keyboard'
import { useLatest } from '../use-latest'
import { type ContextMenuItem, hasSubmenu, MenuItemButton } from './menu-item'
import { type Placing, usePlacement } from './placement'

interface MenuPanelProps extends Placing {
  items: ContextMenuItem[]
  label?: string
  /** Closes the whole chain of menus. */
  onClose: () => void
  /** Closes only this submenu. */
  onBack?: () => void
  /** The keyboard starts on the first item; a submenu under the pointer leaves the focus with its opener. */
  focus: 'item' | 'panel' | 'none'
}

interface OpenSubmenu {
  index: number
  opener: HTMLElement
  focus: MenuPanelProps['focus']
}

export function MenuPanel({ items, label, onClose, onBack, focus, ...placing }: MenuPanelProps) {
  const { refs, floatingStyles, context } = usePlacement(placing)
  const [activeIndex, onNavigate] = useState<number | null>(null)
  const [open, setOpen] = useState<OpenSubmenu | null>(null)
  const buttons = useRef<(HTMLElement | null)[]>([])
  const labels = useLatest(items.map((item) => (item.disabled ? null : item.label)))
  const { getFloatingProps, getItemProps } = useInteractions([
    useListNavigation(context, { listRef: buttons, activeIndex, onNavigate, loop: true, focusItemOnOpen: false }),
    useTypeahead(context, { listRef: labels, activeIndex, onMatch: onNavigate }),
  ])

  useEffect(() => {
    if (focus === 'none') return
    const first = focus === 'item' && buttons.current.find((button) => button?.matches(':enabled'))
    ;(first || refs.floating.current)?.focus({ preventScroll: true })
  }, [focus, refs])

  function onKeyDown(event: KeyboardEvent) {
    // What is typed to find an item is no shortcut of the screen behind.
    if (event.key !== 'Escape') event.stopPropagation()
    runKeyAction(event, { Tab: onClose, ArrowLeft: onBack })
  }

  function handlersOf(item: ContextMenuItem, index: number) {
    if (!hasSubmenu(item)) {
      return {
        onClick() {
          item.onSelect?.()
          onClose()
        },
      }
    }
    const openWith = (focus: OpenSubmenu['focus']) => () => {
      const opener = buttons.current[index]
      if (opener && !item.disabled) setOpen({ index, opener, focus })
    }
    const enter = openWith('item')
    return {
      'aria-expanded': open?.index === index,
      onPointerEnter: openWith('none'),
      onClick: openWith('none'),
      onKeyDown: (event: KeyboardEvent) => runKeyAction(event, { ArrowRight: enter, Enter: enter, ' ': enter }),
    }
  }

  const parent = open && items[open.index]
  return (
    <>
      <div
        ref={refs.setFloating}
        role="menu"
        aria-label={label}
        tabIndex={-1}
        className="kv-popover kv-menu kv-floating"
        style={floatingStyles}
        {...getFloatingProps({ onKeyDown, onContextMenu: (event) => event.preventDefault() })}
      >
        {items.map((item, index) => (
          <MenuItemButton
            key={index}
            item={item}
            tabIndex={index === (activeIndex ?? 0) ? 0 : -1}
            ref={(button) => {
              buttons.current[index] = button
            }}
            {...getItemProps(handlersOf(item, index))}
          />
        ))}
      </div>
      {open && parent?.submenu && (
        <MenuPanel
          key={open.index}
          anchor={open.opener}
          placement="right-start"
          lead={6}
          items={parent.submenu}
          label={parent.label}
          focus={open.focus}
          onClose={onClose}
          onBack={() => {
            open.opener.focus()
            setOpen(null)
          }}
        />
      )}
    </>
  )
}
