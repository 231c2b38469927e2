import { useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { useStatusToast } from '@/core/stores/status-toast'
import { Button } from '../../button'
import { DateTimePicker } from '../../forms/date-time-picker'
import { FormField } from '../../forms/form-field'
import { Input } from '../../forms/input'
import { Select } from '../../forms/select'
import { ModalDialog } from '../../layers/modal-dialog'
import { askConfirmation, askText } from '../../layers/prompts'
import { report, useSampleOptions } from '../samples'
import { Specimen, useSample } from '../section'

export function Section() {
  const sample = useSample()
  const show = useStatusToast((state) => state.show)
  const message = sample('Why is it sent back?', '为什么退回？')
  const leave = sample('Leave group', '退出群聊')
  const question = sample(
    'Leave this group? Its history stays with the others.',
    '要退出这个群聊吗？聊天记录会留给其他成员。',
  )

  return (
    <>
      <Specimen name="ModalDialog">
        <WorkDialogButton label={sample('Create work', '创建工作')} />
      </Specimen>
      <Specimen name="askText, askConfirmation">
        <Button onClick={() => askText({ message, required: true }).then(report)}>{sample('One line', '单行')}</Button>
        <Button onClick={() => askText({ message, multiline: true }).then(report)}>{sample('Lines', '多行')}</Button>
        <Button onClick={() => askConfirmation({ message: question }).then(report)}>{sample('Ask', '询问')}</Button>
        <Button
          variant="danger"
          onClick={() => askConfirmation({ message: question, confirmLabel: leave, destructive: true }).then(report)}
        >
          {leave}
        </Button>
      </Specimen>
      <Specimen name="StatusToast">
        <Button onClick={() => show(sample('Saved', '已保存'), 'neutral')}>{sample('Neutral', '平常')}</Button>
        <Button onClick={() => show(sample('The card was not moved', '卡片未移动'))}>
          {sample('Warning', '警告')}
        </Button>
      </Specimen>
    </>
  )
}

/** Each dialog can open another one over itself. */
function WorkDialogButton({ label }: { label: string }) {
  const t = useTranslate()
  const sample = useSample()
  const options = useSampleOptions()
  const [open, setOpen] = useState(false)
  const [team, setTeam] = useState('')
  const [due, setDue] = useState('')
  const close = () => setOpen(false)
  const footer = (
    <>
      <Button onClick={close}>{t('common.cancel')}</Button>
      <Button variant="primary" onClick={() => report(sample('Saved', '已保存'))}>
        {t('common.save')}
      </Button>
    </>
  )

  return (
    <div>
      <Button onClick={() => setOpen(true)}>{label}</Button>
      {open && (
        <ModalDialog title={label} onClose={close} footer={footer}>
          <FormField label={sample('What is to be done?', '要做什么？')}>
            <Input data-autofocus />
          </FormField>
          <FormField label={sample('Team', '团队')}>
            <Select options={options} value={team} onValueChange={setTeam} />
          </FormField>
          <FormField label={sample('Due', '截止')}>
            <DateTimePicker mode="datetime" value={due} onChange={setDue} allowClear />
          </FormField>
          <WorkDialogButton label={sample('Add a step', '添加步骤')} />
        </ModalDialog>
      )}
    </div>
  )
}
