import { type ReactNode, useRef } from 'react'
import { Button } from '../button'
import { DialogFrame } from '../layers/dialog-frame'
import { ConsoleLayer, useFocusTrap } from './console-layer'

export interface ConfirmOptions {
  title: string
  body?: ReactNode
  okText?: string
  /** True unless it is given as false. */
  danger?: boolean
  focusCancel?: boolean
}

export function ConfirmModal({ options, onDone }: { options: ConfirmOptions; onDone(answer: boolean): void }) {
  const { title, body, okText = '确认', danger = true, focusCancel } = options
  const panel = useRef<HTMLDivElement>(null)
  const decline = () => onDone(false)
  useFocusTrap(decline, panel)

  const answers = (
    <>
      <Button data-autofocus={focusCancel || undefined} onClick={decline}>
        取消
      </Button>
      <Button
        data-autofocus={!focusCancel || undefined}
        variant={danger ? 'danger' : 'primary'}
        onClick={() => onDone(true)}
      >
        {okText}
      </Button>
    </>
  )
  return (
    <ConsoleLayer>
      <DialogFrame ref={panel} role="alertdialog" title={title} width={460} footer={answers} onPressOutside={decline}>
        {body && typeof body === 'string' ? <p className="kv-prompt-message">{body}</p> : body}
      </DialogFrame>
    </ConsoleLayer>
  )
}
