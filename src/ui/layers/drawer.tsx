import { joinClassNames } from '../class-names'
import { ModalDialog, type ModalDialogProps } from './modal-dialog'
import './drawer.css'

interface DrawerProps extends ModalDialogProps {
  /** For a drawer that holds cards. */
  air?: boolean
}

/** One record at the edge of the window, so that its list stays in sight. */
export function Drawer({ air, width = 560, className, ...dialog }: DrawerProps) {
  const classes = joinClassNames('kv-drawer', air && 'kv-drawer-air', className)
  return <ModalDialog {...dialog} focusableBody width={width} className={classes} />
}
