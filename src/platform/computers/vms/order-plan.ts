// What an operator's choices of a VM come to: what each leaves to choose, and the order to send.
import type { EmployeeVm, OpenVmRequest, VmHost, VmPowerPolicy } from '@/core/api/platform/computers'
import type { BlueprintVersion, CompanyBlueprintAccess, ModelSource } from '@/core/api/platform/templates'
import { MANAGED_PROFILE } from '@/core/rules/employees/engines'
import { runtimeOn } from '@/core/rules/platform/delivery'
import { DEFAULT_IDLE_MINUTES, VM_BOUNDS } from '@/core/rules/platform/vms'
import { lookUp, oneOf } from '@/core/rules/values'

export const BLANK_ORDER = {
  hostId: '',
  os: 'linux' as EmployeeVm['os'],
  templateId: '',
  name: '',
  cpus: '2',
  memoryGib: '4',
  diskGib: '30',
  powerPolicy: 'always_on' as VmPowerPolicy,
  idleMinutes: String(DEFAULT_IDLE_MINUTES),
  source: 'platform' as ModelSource,
  software: [] as string[],
  createsAdmin: true,
  username: 'kovra-admin',
  passwordMode: 'generate',
  password: '',
}
export type VmChoices = typeof BLANK_ORDER

/** What the company has, and may order. */
export interface VmOffer {
  access: CompanyBlueprintAccess | null
  hosts: VmHost[]
  macosEnabled: boolean
  adminEnabled: boolean
}

/** Of each granted template that runs on such a host, the pinned version or else the newest. */
function templatesFor({ kind }: VmHost, { blueprints, granted, pins = {} }: CompanyBlueprintAccess) {
  const runtime = runtimeOn(kind)
  const fitting = blueprints.filter(
    ({ id, version, status, runtimeProfile }: BlueprintVersion) =>
      granted.includes(id) &&
      status === 'active' &&
      runtimeProfile?.runtimes.includes(runtime) &&
      (lookUp(pins, id) ?? version) === version,
  )
  return fitting.filter(({ id, version }) => !fitting.some((other) => other.id === id && other.version > version))
}

/** macOS needs more than a small Linux. What was raised for it stays. */
export function withSystem(choices: VmChoices, os: EmployeeVm['os']): VmChoices {
  const raised = (key: 'cpus' | 'memoryGib' | 'diskGib') =>
    String(Math.max(Number(choices[key]), VM_BOUNDS.macos[key].min))
  if (os === 'linux') return { ...choices, os }
  return { ...choices, os, cpus: raised('cpus'), memoryGib: raised('memoryGib'), diskGib: raised('diskGib') }
}

export function planVm(choices: VmChoices, { access, hosts, macosEnabled, adminEnabled }: VmOffer) {
  const usable = hosts.filter(({ reachable, budget }) => reachable && budget)
  const host = usable.find(({ computerId }) => computerId === choices.hostId)
  const offersMac = macosEnabled && host?.macos.supported
  const isMac = offersMac && choices.os === 'macos'
  const bounds = VM_BOUNDS[isMac ? 'macos' : 'linux']
  const diskGib = isMac ? String(bounds.diskGib.min) : choices.diskGib
  const templates = host && access ? templatesFor(host, access) : []
  const template = templates.find(({ id }) => id === choices.templateId)
  const sources = (host?.kind !== 'vps' && template?.runtimeProfile?.modelSource) || []
  const withAdmin = isMac && adminEnabled && choices.createsAdmin
  const lacksAdmin = withAdmin && host.reported.adminCredentials !== 1
  // A template that allows only the company's own account shows no choice.
  const source = oneOf(sources, choices.source, sources[0])
  const name = choices.name.trim()

  const order: Omit<OpenVmRequest, 'requestId'> | null =
    host && template && name && !lacksAdmin
      ? {
          hostComputerId: host.computerId,
          blueprintId: template.id,
          version: template.version,
          name,
          cpus: Number(choices.cpus),
          memoryMib: Number(choices.memoryGib) * 1024,
          diskGib: Number(diskGib),
          providerProfile: source === 'byok' ? null : MANAGED_PROFILE,
          ...(isMac ? { os: 'macos' } : choices.software.length > 0 && { software: choices.software }),
          ...(choices.powerPolicy === 'on_demand' && {
            powerPolicy: 'on_demand',
            idleSleepMinutes: Number(choices.idleMinutes),
          }),
          ...(withAdmin && {
            adminSettings: { username: choices.username, password: choices.password || undefined },
          }),
        }
      : null
  return { usable, host, offersMac, isMac, bounds, diskGib, templates, template, sources, withAdmin, lacksAdmin, order }
}
