// The fields that provisioning and the contract's form both have.
import { ChoiceField, TextField } from '@/ui/console/fields'
import { DayField } from '../shared/form'
import type { useFields } from '../shared/use-fields'
import { billingDayOf, type TermsDraft } from './entitlement-fields'

interface TermsFieldsProps {
  form: ReturnType<typeof useFields<TermsDraft>>
  /** A new company is billed on its contract's first day, and has at least one seat and one member. */
  isNew?: boolean
}

export function PeriodFields({ form: { fields, field, edit }, isNew }: TermsFieldsProps) {
  const setStart = (periodStart: string) =>
    edit({ periodStart, ...(isNew && { billingAnchorDay: String(billingDayOf(periodStart)) }) })
  return (
    <>
      <TextField label="合同编号" maxLength={200} placeholder="选填" {...field('contractRef')} />
      <DayField label="合同开始日" required value={fields.periodStart} onChange={setStart} />
      <DayField label="合同结束日（含当日）" required {...field('periodEnd')} />
      <TextField label="账期日" type="number" required min={1} max={31} {...field('billingAnchorDay')} />
    </>
  )
}

export function SeatFields({ form: { fields, field }, isNew }: TermsFieldsProps) {
  const least = isNew ? 1 : 0
  return (
    <>
      <TextField label="数字员工席位" type="number" required min={least} max={10_000} {...field('seatsTotal')} />
      <TextField label="平台模型席位" type="number" required min={0} max={10_000} {...field('seatsPlatformModel')} />
      {!isNew && (
        <TextField
          label="托管电脑席位"
          type="number"
          min={0}
          max={10_000}
          placeholder="不计数"
          {...field('seatsHosted')}
        />
      )}
      <ChoiceField label="可邀请成员数" choices={{ no: '不限', yes: '按合同限制' }} {...field('membersCapped')} />
      {fields.membersCapped === 'yes' && (
        <TextField label="成员上限" type="number" required min={least} max={100_000} {...field('humanSeats')} />
      )}
    </>
  )
}
