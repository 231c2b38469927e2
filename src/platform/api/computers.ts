import type { DirectoryPage } from '@/core/api/platform/companies'
import type {
  ComponentDetail,
  ComponentRelease,
  ComponentSummary,
  PreflightCheck,
  WithdrawalPreview,
} from '@/core/api/platform/components'
import type {
  DedicatedComputerRow,
  EmployeeVm,
  OpenVmRequest,
  PlatformComputerOverview,
  ProgramRegistry,
  VmHost,
  VmSoftwareCatalogue,
} from '@/core/api/platform/computers'
import type { ComputerDirectoryRow } from '@/core/api/platform/fleet'
import { path } from '@/core/api/request'
import { type DirectoryQuery, del, get, post, put, putOrDelete, queryString } from './request'

export const computersApi = {
  computerDirectory: (query: DirectoryQuery) =>
    get<DirectoryPage<ComputerDirectoryRow>>(`/kovra/directory/computers?${queryString(query)}`),
  fleetComputers: () => get('/kovra/overview/computers'),

  pairingCode: (companyId: string, body: object) =>
    post<{ code: string; expiresInSeconds: number }>(path`/kovra/companies/${companyId}/pairing-codes`, body),
  renameComputer: (id: string, name: string) => put(path`/kovra/computers/${id}/name`, { name }),
  revokeComputer: (id: string) => post(path`/kovra/computers/${id}/revoke`),
  computerOverview: (id: string) => get<{ overview: PlatformComputerOverview }>(path`/kovra/computers/${id}/overview`),
  setRuntimeTarget: (id: string, target: object | null) =>
    putOrDelete(path`/kovra/computers/${id}/runtime-target`, target),
  dedicatedComputers: (companyId: string) =>
    get<{ computers: DedicatedComputerRow[] }>(path`/kovra/companies/${companyId}/dedicated-computers`),
  setDedication: (id: string, agentId: string | null) =>
    putOrDelete(path`/kovra/computers/${id}/dedication`, agentId ? { agentId } : null),
  programs: () => get<ProgramRegistry>('/kovra/programs'),

  vmHosts: (companyId: string) => get<{ hosts: VmHost[] }>(path`/kovra/companies/${companyId}/vm-hosts`),
  vms: (companyId: string) => get<{ vms: EmployeeVm[] }>(path`/kovra/companies/${companyId}/vms`),
  vmSoftware: () => get<VmSoftwareCatalogue>('/kovra/vm-software'),
  createVm: (companyId: string, body: OpenVmRequest) => post(path`/kovra/companies/${companyId}/vms`, body),
  setVmSoftware: (vmId: string, software: string[]) => put(path`/kovra/vms/${vmId}/software`, { software }),
  setVmPowerPolicy: (vmId: string, powerPolicy: 'always_on' | 'on_demand', idleSleepMinutes?: number) =>
    put(path`/kovra/vms/${vmId}/power-policy`, { powerPolicy, idleSleepMinutes }),
  vmAction: (vmId: string, action: 'start' | 'stop' | 'delete') => post(path`/kovra/vms/${vmId}/${action}`),

  components: () => get<{ components: ComponentSummary[] }>('/kovra/components'),
  component: (name: string) => get<ComponentDetail>(path`/kovra/components/${name}`),
  registerRelease: (body: { manifestUrl: string; evidenceUrl?: string }) =>
    post<{ release: ComponentRelease }>('/kovra/components/releases', body),
  withdrawalPreview: (name: string, version: string, platform: string, arch: string) =>
    get<WithdrawalPreview>(
      path`/kovra/components/${name}/releases/${version}/withdrawal-preview?platform=${platform}&arch=${arch}`,
    ),
  setReleaseStatus: (name: string, version: string, body: object) =>
    post(path`/kovra/components/${name}/releases/${version}/status`, body),
  addCompat: (name: string, row: object) => post(path`/kovra/components/${name}/compat`, row),
  removeCompat: (name: string, componentVersion: string, platform: string, clientVersion: string) =>
    del(path`/kovra/components/${name}/compat/${componentVersion}/${platform}/${clientVersion}`),
  componentPreflight: (name: string, version: string, computerIds: string[]) =>
    post<{ checks: PreflightCheck[] }>(path`/kovra/components/${name}/preflight`, { version, computerIds }),
  openComponentPermission: (id: string, name: string) =>
    post<{ delivered: boolean }>(path`/kovra/computers/${id}/components/${name}/open-permission`),
  setComponentTarget: (id: string, name: string, target: { version: string; note?: string } | null) =>
    putOrDelete(path`/kovra/computers/${id}/components/${name}`, target),
}
