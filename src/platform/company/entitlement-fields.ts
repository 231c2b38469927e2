import type { ContractEntitlement } from '@/core/api/company/entitlement'
import { beijingDate } from '@/core/rules/billing/beijing-days'
import { CREDITS_PER_PLATFORM_SEAT } from '@/core/rules/billing/credits'
import { BYTES_PER_MB } from '@/core/rules/platform/entitlement'
import { ContractStatusLabels, formatQuantity, labelIn } from '../shared/labels'

type Field = keyof ContractEntitlement

export const EntitlementFieldLabels: Record<Field, string> = {
  contractRef: '合同编号',
  periodStart: '合同开始日',
  periodEnd: '合同结束日',
  billingAnchorDay: '账期日',
  seatsTotal: '数字员工席位',
  seatsPlatformModel: '平台模型席位',
  seatsHosted: '托管电脑席位',
  humanSeats: '可邀请成员数',
  maxUploadBytes: '单文件上传上限',
  status: '合同状态',
  pendingOwnerEmail: '待认领负责人邮箱',
}

const FIELDS = Object.keys(EntitlementFieldLabels) as Field[]

export function formatEntitlementValue(field: Field, value: ContractEntitlement[Field]): string {
  if (field === 'humanSeats' && value === null) return '不限'
  if (field === 'seatsHosted' && value === null) return '不计数'
  if (field === 'maxUploadBytes')
    return value === null ? '默认 25 MB' : `${Math.round(Number(value) / BYTES_PER_MB)} MB`
  if (field === 'status') return labelIn(ContractStatusLabels, String(value))
  return String(value ?? '') || '（空）'
}

export const changedFields = (current: ContractEntitlement | null, next: ContractEntitlement | null) =>
  FIELDS.filter((field) => current?.[field] !== next?.[field])

export const monthlyCreditsText = (seats: number) => formatQuantity((seats || 0) * CREDITS_PER_PLATFORM_SEAT)

export const billingDayOf = (day: string) => Number(day.slice(8)) || 1

/** The terms as a form holds them. The upload limit is in MB. */
export type TermsDraft = Record<Field, string> & { membersCapped: 'yes' | 'no' }

export function draftOf(terms: Partial<ContractEntitlement> | null): TermsDraft {
  const today = beijingDate()
  return {
    contractRef: terms?.contractRef ?? '',
    periodStart: terms?.periodStart ?? today,
    periodEnd: terms?.periodEnd ?? today,
    billingAnchorDay: String(terms?.billingAnchorDay ?? billingDayOf(today)),
    seatsTotal: String(terms?.seatsTotal ?? 1),
    seatsPlatformModel: String(terms?.seatsPlatformModel ?? 0),
    seatsHosted: String(terms?.seatsHosted ?? ''),
    membersCapped: typeof terms?.humanSeats === 'number' ? 'yes' : 'no',
    humanSeats: String(terms?.humanSeats ?? 5),
    maxUploadBytes: terms?.maxUploadBytes ? String(Math.round(terms.maxUploadBytes / BYTES_PER_MB)) : '',
    status: terms?.status ?? 'active',
    pendingOwnerEmail: terms?.pendingOwnerEmail ?? '',
  }
}

/** An empty field is no zero. */
const numberIn = (text: string) => (text.trim() ? Number(text) : Number.NaN)

export function termsOf(draft: TermsDraft): ContractEntitlement {
  return {
    contractRef: draft.contractRef.trim() || null,
    periodStart: draft.periodStart,
    periodEnd: draft.periodEnd,
    billingAnchorDay: numberIn(draft.billingAnchorDay),
    seatsTotal: numberIn(draft.seatsTotal),
    seatsPlatformModel: numberIn(draft.seatsPlatformModel),
    seatsHosted: draft.seatsHosted.trim() ? Number(draft.seatsHosted) : null,
    humanSeats: draft.membersCapped === 'yes' ? numberIn(draft.humanSeats) : null,
    maxUploadBytes: draft.maxUploadBytes.trim() ? Math.round(Number(draft.maxUploadBytes) * BYTES_PER_MB) : null,
    status: draft.status as ContractEntitlement['status'],
    pendingOwnerEmail: draft.pendingOwnerEmail.trim().toLowerCase() || null,
  }
}
