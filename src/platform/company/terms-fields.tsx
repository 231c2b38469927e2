// The fields that provisioning and the contract's form both have.
import { FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { Select } from '@/ui/forms/select'
import { DayField } from '../shared/form'
import { optionsOf, type useFields } from '../shared/use-fields'
import { billingDayOf, type TermsDraft } from './entitlement-fields'

interface TermsFieldsProps {
  form: ReturnType<typeof useFields<TermsDraft>>
  /** A new company is billed on its contract's first day, and has at least one seat and one member. */
  isNew?: boolean
}

export function PeriodFields({ form: { fields, input, day, edit }, isNew }: TermsFieldsProps) {
  const setStart = (periodStart: string) =>
    edit({ periodStart, ...(isNew && { billingAnchorDay: String(billingDayOf(periodStart)) }) })
  return (
    <>
      <FormField label="合同编号">
        <Input maxLength={200} placeholder="选填" {...input('contractRef')} />
      </FormField>
      <DayField label="合同开始日" value={fields.periodStart} onChange={setStart} />
      <DayField label="合同结束日（含当日）" {...day('periodEnd')} />
      <FormField label="账期日">
        <Input type="number" required min={1} max={31} {...input('billingAnchorDay')} />
      </FormField>
    </>
  )
}

export function SeatFields({ form: { fields, input, choice }, isNew }: TermsFieldsProps) {
  const least = isNew ? 1 : 0
  return (
    <>
      <FormField label="数字员工席位">
        <Input type="number" required min={least} max={10_000} {...input('seatsTotal')} />
      </FormField>
      <FormField label="平台模型席位">
        <Input type="number" required min={0} max={10_000} {...input('seatsPlatformModel')} />
      </FormField>
      {!isNew && (
        <FormField label="托管电脑席位">
          <Input type="number" min={0} max={10_000} placeholder="不计数" {...input('seatsHosted')} />
        </FormField>
      )}
      <FormField label="可邀请成员数">
        <Select options={optionsOf({ no: '不限', yes: '按合同限制' })} {...choice('membersCapped')} />
      </FormField>
      {fields.membersCapped === 'yes' && (
        <FormField label="成员上限">
          <Input type="number" required min={least} max={100_000} {...input('humanSeats')} />
        </FormField>
      )}
    </>
  )
}
