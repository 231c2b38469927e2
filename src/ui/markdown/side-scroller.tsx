import type { ComponentProps } from 'react'

function focusableWhileOverflowing(box: HTMLDivElement) {
  const watcher = new ResizeObserver(() => {
    if (box.scrollWidth > box.clientWidth) box.tabIndex = 0
    else box.removeAttribute('tabindex')
  })
  for (const element of [box, ...box.children]) watcher.observe(element)
  return () => watcher.disconnect()
}

/** Wide code and tables. The keyboard can reach one only while there is something to scroll to. */
export const SideScroller = (box: ComponentProps<'div'>) => <div {...box} ref={focusableWhileOverflowing} />
