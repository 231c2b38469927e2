import { type ReactNode, useRef } from 'react'
import { joinClassNames } from '../class-names'
import { type DialogContent, DialogFrame } from '../layers/dialog-frame'
import { ConsoleLayer, useFocusTrap } from './console-layer'
import '../layers/drawer.css'
import './console.css'

interface ConsoleDrawerProps extends Pick<DialogContent, 'title' | 'mark' | 'bar' | 'footer' | 'children'> {
  sub?: ReactNode
  wide?: boolean
  /** For a drawer that holds cards. */
  air?: boolean
  /** While a request runs, nothing closes the drawer. */
  busy?: boolean
  onClose(): void
}

/** One record at the edge of the window, so that its list stays in sight. */
export function ConsoleDrawer({ sub, wide, air, busy, onClose, ...content }: ConsoleDrawerProps) {
  const panel = useRef<HTMLDivElement>(null)
  useFocusTrap(onClose, panel)

  return (
    <ConsoleLayer>
      <DialogFrame
        {...content}
        ref={panel}
        focusableBody
        subtitle={sub}
        width={wide ? 780 : 520}
        className={joinClassNames('kv-drawer kv-console-drawer', air && 'kv-drawer-air')}
        closeButton={{ label: '关闭', disabled: busy, onClick: onClose }}
        held={busy}
        onPressOutside={onClose}
      />
    </ConsoleLayer>
  )
}
