import type { CallingHours, PhoneGrant } from '@/core/api/channels/phone'
import { phoneCapability, phoneGrantDraft, validatePhoneGrant } from '@/core/rules/phone/grants'
import type { App } from '../app'
import { flagsOf } from '../company/flags'
import { employeeOf } from '../company/participants'
import type { EmployeeRecord } from '../employees/records'
import type { Body } from '../http/body'
import { invalid } from '../http/refusal'
import type { Call } from '../http/route'
import { settingsOf, toAgentOption } from './overview'
import type { PhoneDeviceRecord } from './records'

const CHOICES = ['inherit', 'off', 'on'] as const
const BARRED_APPS = /bank|alipay|password|^com\.apple\.(mobilephone|mobilesms|preferences|appstore|passbook)$/i

function readHours(body: Body): CallingHours | null {
  if (!body.has('callingHours')) return null
  return body.objects('callingHours').map((row) => {
    const [from, to] = [row.text('from'), row.text('to')]
    const days = [1, 2, 3, 4, 5, 6, 7].filter((day) => row.list('days').includes(day))
    const areTimes = [from, to].every((time) => /^\d\d:[0-5]\d$/.test(time))
    if (!areTimes || days.length === 0 || from < '08:00' || to > '21:00' || from >= to)
      throw invalid('允许时段须在 08:00–21:00 之间。')
    return { days, from, to }
  })
}

export function endGrants({ db }: App, { id, companyId }: EmployeeRecord): void {
  for (const device of db.phoneDevices.by('company', companyId))
    if (device.grant?.agentId === id) db.phoneDevices.update(device, { grant: null })
}

/** Holds the request to the form's own rules, and to what the platform and the company have opened. */
export function readGrant(call: Call, device: PhoneDeviceRecord): PhoneGrant {
  const { db, body, company } = call
  const employee = employeeOf(call, company.id, body.text('agentId'))
  const option = employee && toAgentOption(call, employee)
  if (!option || option.computerId !== db.phoneBoards.get(device.boardId)?.computerId)
    throw invalid('这位员工不在话机板所在的电脑上。')
  if (!option.eligible) throw invalid('平台未给这位员工开通电话和手机。')
  const limit = (name: string) => body.optionalNumber(name, 0, Number.MAX_SAFE_INTEGER)
  const draft = phoneGrantDraft({
    agentId: option.id,
    callEnabled: body.flag('callEnabled'),
    numberScope: body.oneOf('numberScope', ['allowlist', 'any']),
    approvalMode: body.oneOf('approvalMode', ['per_call', 'allowlist_auto']),
    maxCallSeconds: body.number('maxCallSeconds', 60, 1800),
    ringSeconds: body.number('ringSeconds', 15, 35),
    dailyCallLimit: limit('dailyCallLimit'),
    dailyMinuteLimit: limit('dailyMinuteLimit'),
    monthlyMinuteCap: limit('monthlyMinuteCap'),
    summary: body.oneOf('summary', CHOICES),
    memory: body.oneOf('memory', CHOICES),
    callingHours: readHours(body),
    useEnabled: body.flag('useEnabled', false),
    useApps: body.texts('useApps'),
  })
  const checked = validatePhoneGrant(draft, flagsOf(call, company.id).kovra_phone_use, phoneCapability(option))
  if (!checked.ok) throw invalid(checked.error)
  const barred = checked.body.useApps?.find((id) => BARRED_APPS.test(id))
  if (barred) throw invalid(`平台不允许操作「${barred}」。`)
  const policy = settingsOf(call, company.id)
  for (const key of ['summary', 'memory'] as const) {
    if (draft[key] === 'on' && device.grant?.[key] !== 'on' && !policy[`${key}Allowed`])
      throw invalid('请先在通话策略里允许。')
  }
  return checked.body
}
