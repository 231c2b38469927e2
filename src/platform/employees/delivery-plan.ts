// What an operator's choices come to: the order to send, or what stands in its way.
import type { PlatformCompanyDetail } from '@/core/api/platform/companies'
import type { DeliveryOrder } from '@/core/api/platform/employees'
import type { PlatformComputer } from '@/core/api/platform/fleet'
import type {
  BlueprintVersion,
  CompanyBlueprintAccess,
  ModelSource,
  RuntimeLocation,
} from '@/core/api/platform/templates'
import { isMultiSlotComputer } from '@/core/rules/computers/computer-choices'
import { groupComputersForAssignment } from '@/core/rules/computers/placement'
import { MANAGED_PROFILE } from '@/core/rules/employees/engines'
import { filledParams, missingRequiredParams, type ParamValues } from '@/core/rules/platform/blueprint-versions'
import { activeEmployees, companySeatUsage, countsAgainstSeats } from '@/core/rules/platform/company-detail'
import { browserRequirement, checkTemplatePrograms, RUNTIME_COMPUTER_KINDS } from '@/core/rules/platform/delivery'
import { isString, oneOf } from '@/core/rules/values'
import { describeError } from '../shared/error-catalogue'
import { runtimeLocationLabel } from '../shared/labels'
import { deliverableTemplates, versionKey } from './template/offers'

export type DeliveryChoices = Record<
  'template' | 'name' | 'runtime' | 'computerId' | 'source' | 'role' | 'jobDescription',
  string
>

/** Without a contract, the server decides. */
function seatProblems(detail: PlatformCompanyDetail, template: BlueprintVersion, source: ModelSource) {
  if (!detail.entitlement) return []
  const { seatsTotal, seatsPlatformModel } = detail.entitlement
  const usage = companySeatUsage(detail)
  const takesSeat = countsAgainstSeats(detail, usage, template.id)
  const onPlatform =
    seatsPlatformModel === 0
      ? '合同里没有平台模型席位：先在合同里加平台模型席位，或改用企业自备模型。'
      : takesSeat &&
        usage.platformModelUsed >= seatsPlatformModel &&
        '平台模型席位已用满：调整合同的平台模型席位，或改用企业自备模型。'
  return [
    takesSeat && usage.used >= seatsTotal && describeError({ code: 'seat_limit_reached' }),
    source === 'platform' && onPlatform,
  ]
}

function fitOf(
  detail: PlatformCompanyDetail,
  template: BlueprintVersion,
  runtime: RuntimeLocation,
  computer: PlatformComputer,
) {
  const hosted = runtime === 'hosted_byoa'
  const browser = browserRequirement(template.runtimeProfile?.imageVariant, runtime, computer.detectedEngines)
  const { verdict, missing, unreported } = checkTemplatePrograms(template.programs, runtime, computer.detectedEngines)
  const names = missing.join('、')
  const unknown = `这台电脑的运行环境还没有上报本机程序，无法确认是否装有${names}`
  const occupied =
    !isMultiSlotComputer(computer) && activeEmployees(detail).some(({ computerId }) => computerId === computer.id)
  return {
    problems: [
      browser === 'required_missing' &&
        '这台托管电脑不是浏览器环境：该模板需要平台提供的专用浏览器，请改选一台浏览器环境的托管电脑。',
      verdict === 'required_missing' &&
        (unreported
          ? `${unknown}：先升级它的运行环境，再交付。`
          : `这台电脑缺少模板需要的本机程序：${names}。${hosted ? '请改选具备这些程序的托管电脑。' : '需要先装上再交付。'}`),
      hosted && occupied && '这台托管电脑上已有一名在职员工：一台托管电脑同一时间只跑一名。',
    ],
    advisories: [
      browser === 'advisory_missing' &&
        `这台电脑没有平台提供的专用浏览器。「${template.name}」仍可交付到这里，但这名员工只能用命令行抓取网页，打不开需要登录或靠脚本渲染的页面。需要完整的浏览器能力时，请交付到平台托管的浏览器环境。`,
      verdict === 'advisory_missing' &&
        `${unreported ? unknown : `这台电脑上没有检测到${names}`}。「${template.name}」仍可交付到这里，但用到这些程序的工作会失败，需要客户在这台电脑上装好后才能完成。`,
    ],
  }
}

/** A choice that the template doesn't allow gives way to its first one. */
export function planDelivery(
  detail: PlatformCompanyDetail,
  access: CompanyBlueprintAccess,
  choices: DeliveryChoices,
  values: ParamValues,
) {
  const templates = deliverableTemplates(access)
  const template = templates.find((each) => versionKey(each) === choices.template) ?? templates[0]
  const { runtimes = [], modelSource = [], generalBase } = template?.runtimeProfile ?? {}
  const runtime = oneOf(runtimes, choices.runtime, runtimes[0] ?? 'local_byoa')
  const hosted = runtime === 'hosted_byoa'
  const sources: ModelSource[] = hosted ? ['platform'] : modelSource
  const source = oneOf(sources, choices.source, sources[0] ?? 'byok')
  const computers = groupComputersForAssignment(detail.computers, {
    kind: RUNTIME_COMPUTER_KINDS[runtime],
    activeEmployees: activeEmployees(detail),
    excludeOccupiedVps: hosted,
  })
  const computer = computers.all.find(({ id }) => id === choices.computerId)
  const fit = template && computer && fitOf(detail, template, runtime, computer)
  const name = choices.name.trim()

  const problems = [
    ...missingRequiredParams(template, values).map(({ description }) => `模板参数「${description}」必填。`),
    !template && '这家企业还没有被授权任何生效模板：先去「数字员工模板」页把模板授权给它。',
    !name && '员工名称必填。',
    !computer &&
      (computers.all.length > 0
        ? '请选择目标电脑。'
        : `这家企业还没有接入${runtimeLocationLabel(runtime)}：先在上面签一张配对码。`),
    ...(template ? seatProblems(detail, template, source) : []),
    ...(fit?.problems ?? []),
  ].filter(isString)

  const order: DeliveryOrder | null =
    template && computer && problems.length === 0
      ? {
          blueprintId: template.id,
          version: template.version,
          name,
          computerId: computer.id,
          runtime,
          providerProfile: source === 'platform' ? MANAGED_PROFILE : null,
          ...(generalBase && {
            role: choices.role.trim() || undefined,
            jobDescription: choices.jobDescription.trim() || undefined,
          }),
          ...(template.parameters.length > 0 && { params: filledParams(template.parameters, values) }),
        }
      : null

  const advisories = fit?.advisories.filter(isString) ?? []
  return { templates, template, runtimes, runtime, sources, source, computers, computer, problems, advisories, order }
}
