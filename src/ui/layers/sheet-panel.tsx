import { useInteractions, useListNavigation } from '@floating-ui/react'
import { useEffect, useRef, useState } from 'react'
import { hapticLight } from '@/core/device/haptics'
import { useTranslate } from '@/core/i18n'
import { IconChevronLeft } from '../icons'
import { TOUCH_MENU_MARGIN, TOUCH_MENU_OFFSET, TOUCH_MENU_WIDTH } from '../touch/constants'
import type { ActionSheetProps } from './action-sheet'
import { type ContextMenuItem, hasSubmenu, MenuItemButton } from './menu-item'
import { usePlacement } from './placement'

const NOWHERE = { x: 0, y: 0 }

/** The sheet goes at once, so that page and focus are free again; a lifeless copy of it plays the exit. */
function leaveAfterimage(sheet: HTMLDivElement) {
  return () => {
    const copy = sheet.cloneNode(true)
    queueMicrotask(async () => {
      if (sheet.isConnected) return
      const afterimage = document.body.appendChild(document.createElement('div'))
      afterimage.className = 'kv-afterimage'
      afterimage.ariaHidden = 'true'
      afterimage.appendChild(Object.assign(copy, { inert: true }))
      await Promise.allSettled(afterimage.getAnimations({ subtree: true }).map((exit) => exit.finished))
      afterimage.remove()
    })
  }
}

export function SheetPanel(props: ActionSheetProps) {
  const { anchor, caption, header, onClose, width = TOUCH_MENU_WIDTH, edge = TOUCH_MENU_MARGIN } = props
  const t = useTranslate()
  const placing = { anchor: anchor ?? NOWHERE, placement: 'bottom', gap: TOUCH_MENU_OFFSET, edge } as const
  const { refs, floatingStyles, context, x, y } = usePlacement(placing)
  const [activeIndex, onNavigate] = useState<number | null>(null)
  const buttons = useRef<(HTMLElement | null)[]>([])
  const { getFloatingProps, getItemProps } = useInteractions([
    useListNavigation(context, { listRef: buttons, activeIndex, onNavigate, loop: true, focusItemOnOpen: false }),
  ])

  // A phone has no room beside a menu, so a submenu takes its place, with a way back.
  const [trail, setTrail] = useState<ContextMenuItem[]>([])
  const parent = trail.at(-1)
  const back: ContextMenuItem = { label: t('common.back'), icon: <IconChevronLeft /> }
  const items = parent?.submenu ? [back, ...parent.submenu] : props.items
  const title = parent?.label ?? caption

  useEffect(() => refs.floating.current?.focus({ preventScroll: true }), [refs])

  function choose(item: ContextMenuItem) {
    hapticLight()
    if (item === back || hasSubmenu(item)) {
      refs.floating.current?.focus()
      setTrail(item === back ? trail.slice(0, -1) : [...trail, item])
    } else {
      item.onSelect?.()
      onClose()
    }
  }

  return (
    <div ref={leaveAfterimage}>
      <button type="button" className="kv-sheet-backdrop" aria-label={t('common.close')} onClick={onClose} />
      <div
        ref={refs.setFloating}
        role="dialog"
        aria-modal
        aria-label={title ?? t('sheet.actions')}
        tabIndex={-1}
        className="kv-popover kv-floating kv-action-sheet"
        data-edge={anchor ? undefined : 'bottom'}
        style={
          anchor ? { ...floatingStyles, width, transformOrigin: `${anchor.x - x}px ${anchor.y - y}px` } : undefined
        }
        {...getFloatingProps({ onContextMenu: (event) => event.preventDefault() })}
        aria-orientation={undefined}
      >
        {title && <p className="kv-cut">{title}</p>}
        {!parent && header}
        <div role="menu" aria-label={title} className="kv-menu">
          {items.map((item, index) => (
            <MenuItemButton
              key={index}
              item={item}
              ref={(button) => {
                buttons.current[index] = button
              }}
              {...getItemProps({ onClick: () => choose(item) })}
            />
          ))}
        </div>
      </div>
    </div>
  )
}
