import { onComputerBack } from '../computers/computers'
import type { Feature } from '../feature'
import { examples } from './examples'
import { machineRoutes } from './routes'
import { followTarget, runtimeTargetRoutes, updateRuntime } from './runtime-target'
import { resumeVms, stepVm } from './vm-life'
import { vmRoutes } from './vm-routes'

/** The operators' side of computers and VMs. */
export const machines: Feature = {
  routes: [...machineRoutes, ...runtimeTargetRoutes, ...vmRoutes],
  jobs: [stepVm, updateRuntime],
  hooks: [onComputerBack.with(resumeVms), onComputerBack.with(followTarget)],
  examples,
}
