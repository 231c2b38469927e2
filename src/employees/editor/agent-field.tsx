import { type ReactNode, useId } from 'react'
import { useTranslate } from '@/core/i18n'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { FormField } from '@/ui/forms/form-field'
import { submitting } from '@/ui/forms/submitting'
import { ModalDialog, type ModalDialogProps } from '@/ui/layers/modal-dialog'
import type { useRequest } from '@/ui/use-request'
import { Failure } from '../parts'

export function AgentField({
  label,
  hint,
  locked,
  children,
}: {
  label: string
  hint?: string
  locked?: boolean
  children: ReactNode
}) {
  const t = useTranslate()
  return (
    <FormField
      hint={hint}
      label={
        <>
          {label}{' '}
          {locked && (
            <Badge tone="purple" compact>
              {t('emp.lockedField')}
            </Badge>
          )}
        </>
      }
    >
      {children}
    </FormField>
  )
}

interface FormDialogProps<Answer>
  extends Pick<ModalDialogProps, 'title' | 'subtitle' | 'mark' | 'width' | 'onClose' | 'children'> {
  action: ReturnType<typeof useRequest>
  submitLabel: string
  canSubmit: boolean
  onSubmit(): Promise<Answer>
  /** Not called once the dialog has been left. */
  onDone(answer: Answer): void
}

export function FormDialog<Answer>(props: FormDialogProps<Answer>) {
  const { action, submitLabel, canSubmit, onSubmit, onDone, children, ...dialog } = props
  const t = useTranslate()
  const formId = useId()

  const submit = () => canSubmit && !action.busy && action.run(onSubmit, onDone)

  const footer = (
    <>
      <Button disabled={action.held} onClick={dialog.onClose}>
        {t('common.cancel')}
      </Button>
      <Button type="submit" form={formId} variant="primary" busy={action.busy} disabled={!canSubmit}>
        {submitLabel}
      </Button>
    </>
  )
  return (
    <ModalDialog width={520} {...dialog} held={action.held} footer={footer}>
      <form id={formId} className="contents kv-staff-form" onSubmit={submitting(submit)}>
        {children}
        <Failure error={action.error} />
      </form>
    </ModalDialog>
  )
}
