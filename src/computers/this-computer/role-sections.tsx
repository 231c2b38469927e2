import type { ComputerHelper, ComputerHelperStatus } from '@/core/device/computer-helper'
import { DedicatedModePanel } from './dedicated/dedicated-mode-panel'
import { SharedBasePanel } from './lending/shared-base-panel'
import { VmHostPanel } from './lending/vm-host-panel'
import type { RuntimeProps } from './runtime-controls'

/** A computer belongs to one employee, or lends its resources to several; never both. */
export function roleOf({ dedicated, paired, vmHost }: ComputerHelperStatus, bridge: ComputerHelper) {
  if (dedicated?.dedicated) return bridge.setDedicatedDesktop ? { dedicated } : null
  return paired && vmHost && bridge.setVmHost ? { vmHost } : null
}

export function RoleSections({ status, ...controls }: RuntimeProps) {
  const role = roleOf(status, controls.bridge)
  if (!role) return null
  if (role.dedicated) return <DedicatedModePanel dedicated={role.dedicated} {...controls} />
  return (
    <>
      <VmHostPanel vmHost={role.vmHost} {...controls} />
      <SharedBasePanel vmHost={role.vmHost} {...controls} />
    </>
  )
}
