// What an operator enters for a new company comes to: the request to send, or what stands in its way.
import type { FlagValues, ProvisionRequest } from '@/core/api/platform/companies'
import { isEmailAddress } from '@/core/rules/account/email-address'
import { addDays, beijingDate } from '@/core/rules/billing/beijing-days'
import { isWhole } from '@/core/rules/platform/entitlement'
import { DeliveryPlans, newCompanyFlags, STANDARD_PLAN, withoutPlanFlags } from '@/core/rules/platform/flag-catalogue'
import { isString } from '@/core/rules/values'
import { draftOf, type TermsDraft, termsOf } from '../company/entitlement-fields'

/** A year later less a day; the year after 29 February ends on the 28th. */
export function defaultContractEnd(start: string): string {
  const date = new Date(start)
  date.setUTCFullYear(date.getUTCFullYear() + 1)
  return addDays(date.toISOString(), -1)
}

export const blankCompany = () => ({
  name: '',
  ...draftOf({ periodEnd: defaultContractEnd(beijingDate()), seatsPlatformModel: 1 }),
})

export const FIRST_CHOICES = {
  plan: STANDARD_PLAN,
  /** Those that somebody switched, which win over the plan's. */
  flags: {} as FlagValues,
  general: false,
  sendEmail: true,
}
type CompanyChoices = typeof FIRST_CHOICES

export const withPlan = ({ plan, flags, ...others }: CompanyChoices, key: string): CompanyChoices => ({
  ...others,
  plan: DeliveryPlans.find((each) => each.key === key) ?? plan,
  flags: withoutPlanFlags(flags),
})

export const withGeneral = (choices: CompanyChoices, general: boolean): CompanyChoices => ({
  ...choices,
  general,
  flags: { ...choices.flags, kovra_self_serve_agents: general, kovra_employee_learning: general },
})

export function planCompany(draft: TermsDraft & { name: string }, { plan, sendEmail, ...chosen }: CompanyChoices) {
  const terms = termsOf(draft)
  const { periodStart, periodEnd, seatsTotal, seatsPlatformModel, humanSeats } = terms
  const name = draft.name.trim()
  const flags = { ...newCompanyFlags(plan), ...chosen.flags }
  const nameError = !name && '企业名称必填。'
  const emailError = !isEmailAddress(draft.pendingOwnerEmail.trim()) && '请输入有效的负责人邮箱。'
  const problems = [
    periodEnd < periodStart && '合同结束日不能早于开始日。',
    !isWhole(seatsTotal, 1) && '数字员工席位至少为 1。',
    !isWhole(seatsPlatformModel) && '平台模型席位必须是非负整数。',
    seatsPlatformModel > seatsTotal && '平台模型席位不能超过数字员工席位。',
    !isWhole(humanSeats ?? 1, 1) && '可邀请成员数至少为 1（负责人本人要占一个）。',
  ].filter(isString)
  const request: Omit<ProvisionRequest, 'requestId'> | null =
    nameError || emailError || problems.length > 0 ? null : { name, entitlement: terms, flags, sendEmail }
  return { terms, flags, nameError, emailError, problems, request }
}
