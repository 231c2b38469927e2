import type { PhoneAgentOption, PhoneGrant } from '../../api/channels/phone'

export const MAX_PHONE_USE_APPS = 50
const APP_BUNDLE_ID_PATTERN = /^[A-Za-z0-9][\w.-]{0,154}$/

/** What the platform has opened for an employee. */
interface PhoneCapability {
  call: boolean
  use: boolean
  note: string | null
}

export function phoneCapability(agent?: Pick<PhoneAgentOption, 'eligible' | 'operations'>): PhoneCapability {
  const allows = (operation: 'call' | 'use') => agent?.operations?.includes(operation) ?? agent?.eligible ?? true
  const [call, use] = [allows('call'), allows('use')]
  const closed = call ? '操作手机' : use ? '打电话' : '电话和手机'
  return { call, use, note: call && use ? null : `平台未给这位员工开通${closed}` }
}

const NUMBER_FIELDS = [
  { field: 'maxCallMinutes', name: '单通最长分钟', min: 1, max: 30, required: true },
  { field: 'ringSeconds', name: '振铃等待秒数', min: 15, max: 35, required: true },
  { field: 'dailyCallLimit', name: '每日通数', min: 1, max: 1000, required: false },
  { field: 'dailyMinuteLimit', name: '每日分钟', min: 1, max: 1440, required: false },
  { field: 'monthlyMinuteCap', name: '每月分钟上限', min: 0, max: 100_000, required: false },
] as const

export type PhoneGrantNumberField = (typeof NUMBER_FIELDS)[number]['field']

/** The grant as its form holds it: numbers and apps are the texts that were typed. */
export type PhoneGrantDraft = Record<PhoneGrantNumberField | 'useApps', string> &
  Required<Omit<PhoneGrant, PhoneGrantNumberField | 'useApps' | 'maxCallSeconds' | 'agentName'>>

export const phoneGrantDraft = (grant: Partial<PhoneGrant> | null, agentId = ''): PhoneGrantDraft => ({
  agentId: grant?.agentId ?? agentId,
  callEnabled: grant?.callEnabled ?? false,
  numberScope: grant?.numberScope ?? 'allowlist',
  approvalMode: grant?.approvalMode ?? 'per_call',
  maxCallMinutes: String(Math.round((grant?.maxCallSeconds ?? 300) / 60)),
  ringSeconds: String(grant?.ringSeconds ?? 30),
  dailyCallLimit: String(grant?.dailyCallLimit ?? ''),
  dailyMinuteLimit: String(grant?.dailyMinuteLimit ?? ''),
  monthlyMinuteCap: String(grant?.monthlyMinuteCap ?? ''),
  summary: grant?.summary ?? 'inherit',
  memory: grant?.memory ?? 'inherit',
  callingHours: grant?.callingHours ?? null,
  useEnabled: grant?.useEnabled ?? false,
  useApps: grant?.useApps?.join('\n') ?? '',
})

export const parseAppList = (text: string) => [...new Set(text.split(/[\s,，、]+/).filter(Boolean))]

function numberError(draft: PhoneGrantDraft): string | undefined {
  for (const { field, name, min, max, required } of NUMBER_FIELDS) {
    const text = draft[field].trim()
    if (!text && !required) continue
    if (!text) return `${name}不能为空`
    if (!/^\d+$/.test(text)) return `${name}应为整数`
    if (Number(text) < min || Number(text) > max) return `${name}应在 ${min}–${max} 之间`
  }
}

function appsError({ useApps, useEnabled }: PhoneGrantDraft): string | undefined {
  const apps = parseAppList(useApps)
  const malformed = apps.find((id) => !APP_BUNDLE_ID_PATTERN.test(id))
  if (malformed) return `「${malformed.slice(0, 60)}」不是 App 的 bundle id`
  if (apps.length > MAX_PHONE_USE_APPS) return `最多 ${MAX_PHONE_USE_APPS} 个 App`
  if (useEnabled && apps.length === 0) return '允许操作手机时，至少填一个 App'
}

export function validatePhoneGrant(
  draft: PhoneGrantDraft,
  useAllowed = false,
  capability: Omit<PhoneCapability, 'note'> = { call: true, use: true },
): { ok: false; error: string } | { ok: true; body: PhoneGrant } {
  const { agentId, callEnabled, numberScope, approvalMode, summary, memory, callingHours, useEnabled } = draft
  const error =
    (!agentId && '请选择数字员工') ||
    (callEnabled && !capability.call && '平台未给这位员工开通打电话，请关闭「允许打电话」') ||
    (useAllowed && useEnabled && !capability.use && '平台未给这位员工开通操作手机，请关闭「允许操作手机」') ||
    numberError(draft) ||
    (numberScope === 'any' && approvalMode !== 'per_call' && '号码范围为「任意号码」时，必须每通审批') ||
    (useAllowed && appsError(draft))
  if (error) return { ok: false, error }

  const limit = (field: PhoneGrantNumberField) => (draft[field].trim() ? Number(draft[field]) : null)
  const body = {
    agentId,
    callEnabled,
    numberScope,
    approvalMode,
    maxCallSeconds: Number(draft.maxCallMinutes) * 60,
    ringSeconds: Number(draft.ringSeconds),
    dailyCallLimit: limit('dailyCallLimit'),
    dailyMinuteLimit: limit('dailyMinuteLimit'),
    monthlyMinuteCap: limit('monthlyMinuteCap'),
    summary,
    memory,
    callingHours,
    ...(useAllowed && { useEnabled, useApps: parseAppList(draft.useApps) }),
  }
  return { ok: true, body }
}
