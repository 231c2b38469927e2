// What the phone page's cards and dialogs share.
import { type ReactNode, useId } from 'react'
import type { PhoneBoard, PhoneDevice } from '@/core/api/channels/phone'
import { Button, type ButtonProps } from '@/ui/button'
import { FieldGroup } from '@/ui/forms/form-field'
import { submitting } from '@/ui/forms/submitting'
import { SwitchControl, type SwitchControlProps } from '@/ui/forms/switch-control'
import { InfoNote } from '@/ui/info-note'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { type AdminAction, useAdminAction } from '../../use-admin-action'

export type PhoneDialog =
  | { kind: 'commit' }
  | { kind: 'grant' | 'use' | 'rename' | 'unbind'; device: PhoneDevice }
  | { kind: 'bind'; board: PhoneBoard }
  | { kind: 'resolve'; callId: string; deviceLabel: string }

export type OpenDialog = (dialog: PhoneDialog) => void

export interface DialogEnds {
  close(): void
  /** Closes, and has the page load again. */
  done(): void
}

export const computerNameOf = ({ computerName, computerId }: PhoneDevice | PhoneBoard) => computerName || computerId

export function NoticeBox({ tone = 'red', children }: { tone?: 'red' | 'amber'; children: ReactNode }) {
  if (!children) return null
  return (
    <InfoNote tone={tone === 'red' ? 'alarm' : 'warn'} role={tone === 'red' ? 'alert' : 'status'}>
      {children}
    </InfoNote>
  )
}

export function SwitchRow({ hint, ...control }: SwitchControlProps & { hint: string }) {
  const hintId = useId()
  return (
    <div className="kv-phones-setting">
      <div className="kv-row-main">
        <b className="kv-row-title">{control.label}</b>
        <p id={hintId} className="kv-hint">
          {hint}
        </p>
      </div>
      <SwitchControl {...control} describedBy={hintId} />
    </div>
  )
}

interface RadioCardsProps<Option> {
  label: string
  hint?: string
  options: readonly Option[]
  chosen: string
  onChoose(option: Option): void
}

export function RadioCards<Option extends Record<'key' | 'label' | 'hint', string>>(props: RadioCardsProps<Option>) {
  const { label, hint, options, chosen, onChoose } = props
  const group = useId()
  return (
    <FieldGroup label={label} hint={hint}>
      {options.map((option) => (
        <label key={option.key} className="kv-toggle">
          {/* Also a press on the chosen card counts: it may stand in for stored values that no card has. */}
          <input type="radio" name={group} checked={option.key === chosen} readOnly onClick={() => onChoose(option)} />
          <span>
            <b className="kv-row-title">{option.label}</b>
            <span className="kv-secondary">{option.hint}</span>
          </span>
        </label>
      ))}
    </FieldGroup>
  )
}

interface ActionDialogProps extends DialogEnds {
  title: string
  width?: number
  /** The confirming button's text: at rest, and while its request runs. */
  labels: [string, string]
  variant?: ButtonProps['variant']
  disabled?: boolean
  /** A further button, at the other end of the footer. */
  aside?(action: AdminAction): ReactNode
  onSubmit(): Promise<unknown>
  children: ReactNode
}

/** A form around one request. Its failure stands above the body, so that it can't scroll out of sight. */
export function ActionDialog(props: ActionDialogProps) {
  const { title, width, labels, variant = 'primary', disabled, aside, onSubmit, close, done, children } = props
  const action = useAdminAction(done)
  const formId = useId()
  const running = action.busy === 'submit'

  const footer = (
    <>
      {aside?.(action)}
      <Button disabled={action.held} onClick={close}>
        取消
      </Button>
      <Button type="submit" form={formId} variant={variant} busy={running} disabled={disabled}>
        {labels[running ? 1 : 0]}
      </Button>
    </>
  )

  return (
    <ModalDialog
      title={title}
      width={width}
      held={action.held}
      footer={footer}
      bar={action.error && <NoticeBox>{action.error}</NoticeBox>}
      onClose={close}
    >
      <form
        id={formId}
        className="contents"
        autoComplete="off"
        onSubmit={submitting(() => action.act('submit', onSubmit))}
      >
        {children}
      </form>
    </ModalDialog>
  )
}
