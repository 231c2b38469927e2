import type { EmployeeVm, VmHost, VmResources } from '../../api/platform/computers'

export const MAX_MACOS_VMS_PER_HOST = 2
export const DEFAULT_IDLE_MINUTES = 30
export const IDLE_MINUTES = { min: 5, max: 1440 }

/** A macOS guest is a copy of its host's template, whose disk has one size. */
export const VM_BOUNDS = {
  linux: { cpus: { min: 1, max: 64 }, memoryGib: { min: 1, max: 256 }, diskGib: { min: 10, max: 4096 } },
  macos: { cpus: { min: 4, max: 64 }, memoryGib: { min: 8, max: 256 }, diskGib: { min: 100, max: 100 } },
}

type States = Pick<EmployeeVm, 'desiredState' | 'observedState'>

export const isVmGone = ({ desiredState, observedState }: States) =>
  desiredState === 'deleted' && observedState === 'deleted'

export function isVmInTransition(vm: States & Pick<EmployeeVm, 'agentId' | 'role' | 'guestComputerId'>): boolean {
  if (vm.observedState === 'error') return false
  if (vm.observedState !== vm.desiredState) return true
  return vm.desiredState === 'running' && !(vm.agentId || (vm.role === 'shared_base' && vm.guestComputerId))
}

export const macosVmCount = (vms: readonly (States & Pick<EmployeeVm, 'os' | 'hostComputerId'>)[], hostId: string) =>
  vms.filter((vm) => vm.hostComputerId === hostId && vm.os === 'macos' && !isVmGone(vm)).length

export const remainingBudget = ({ budget, used }: Pick<VmHost, 'budget' | 'used'>): VmResources | undefined =>
  budget && {
    cpus: budget.cpus - used.cpus,
    memoryMib: budget.memoryMib - used.memoryMib,
    diskGib: budget.diskGib - used.diskGib,
    maxVms: budget.maxVms - used.maxVms,
  }
