// A computer's place among shared bases, virtual machines and dedicated computers, in the platform console's words.
import { dotted } from '../lists'
import { isOneOf } from '../values'
import { computerDisplayName, isMultiSlotComputer, type PlacedComputer } from './computer-choices'

export interface ComputerPlacement {
  role?: string | null
  vmOs?: string | null
  multiSlot?: boolean
  hostComputerId?: string | null
  hostComputerName?: string | null
  activeEmployeeCount?: number
  exclusiveAgentId?: string | null
  exclusiveAgentName?: string | null
}

interface AssignableComputer extends PlacedComputer {
  id: string
  kind: string
  revokedAt?: string | null
  placement?: ComputerPlacement | null
}

interface PlacedEmployee {
  id: string
  computerId?: string | null
  departedAt?: string | null
}

export function computerPlacementLabel(computer: AssignableComputer): string {
  const { role, vmOs, multiSlot } = computer.placement ?? {}
  if (role === 'shared_base') return '共享多工位底座'
  if (role === 'vm_guest') return vmOs === 'macos' ? '独立 macOS VM' : '独立 Linux VM'
  if (role === 'dedicated') return '员工专用电脑'
  if (role === 'vm_host') return multiSlot ? 'Linux 多工位宿主' : 'VM 宿主机'
  return isMultiSlotComputer(computer) ? 'Linux 多工位主机' : '普通电脑'
}

const occupancy = (count = 0) => `已挂 ${count} 人`

export function computerPlacementDetail({ placement }: AssignableComputer): string | null {
  const { role, hostComputerName, exclusiveAgentName: owner, activeEmployeeCount: count } = placement ?? {}
  const host = hostComputerName && `宿主 ${hostComputerName}`
  if (role === 'shared_base') return dotted(host, occupancy(count))
  if (role === 'vm_guest') return dotted(host, owner && `专属 ${owner}`) || null
  if (role === 'dedicated') return owner ? `专用：${owner}` : '单员工专用'
  return count ? occupancy(count) : null
}

export function computerOptionLabel(
  computer: AssignableComputer,
  texts: { statusText: string; runtimeText?: string; browserTag?: string },
): string {
  const { role, multiSlot, activeEmployeeCount: count = 0 } = computer.placement ?? {}
  const kind = role === 'shared_base' || multiSlot ? '多工位' : texts.runtimeText
  return `${computerDisplayName(computer)}（${dotted(kind, texts.statusText, count > 0 && occupancy(count), texts.browserTag)}）`
}

const GROUP_LABELS = {
  exclusive: '当前专属电脑',
  shared: '共享多工位底座（支持多人独立桌面）',
  customer: '客户电脑 / 宿主机',
  hosted: '平台托管电脑',
  fallback: '宿主机目录兜底（已开共享底座，建议改选上方共享底座）',
}

interface AssignmentOptions {
  kind?: string
  currentComputerId?: string | null
  currentEmployeeId?: string | null
  activeEmployees?: readonly PlacedEmployee[]
  excludeOccupiedVps?: boolean
}

export interface ComputerAssignmentGroups<Computer> {
  groups: { label: string; computers: Computer[] }[]
  all: Computer[]
  hiddenExclusiveCount: number
}

export const isInService = ({ revokedAt, kind }: Pick<AssignableComputer, 'revokedAt' | 'kind'>) =>
  !revokedAt && kind !== 'cloud'
const workingOn = <Employee extends PlacedEmployee>(employees: readonly Employee[], { id }: AssignableComputer) =>
  employees.filter(({ departedAt, computerId }) => !departedAt && computerId === id)

export function groupComputersForAssignment<Computer extends AssignableComputer>(
  computers: readonly Computer[],
  { kind, currentComputerId, currentEmployeeId, activeEmployees = [], excludeOccupiedVps }: AssignmentOptions = {},
): ComputerAssignmentGroups<Computer> {
  const hosts = computers.flatMap(({ revokedAt, placement }) =>
    !revokedAt && placement?.role === 'shared_base' ? placement.hostComputerId : [],
  )

  function groupOf(computer: Computer): keyof typeof GROUP_LABELS | null {
    const { role, exclusiveAgentId, activeEmployeeCount = 0 } = computer.placement ?? {}
    const current = computer.id === currentComputerId
    const ownsIt = role === 'dedicated' && Boolean(currentEmployeeId) && currentEmployeeId === exclusiveAgentId
    if (role === 'vm_guest' || role === 'dedicated') return current || ownsIt ? 'exclusive' : null
    if (isMultiSlotComputer(computer)) return 'shared'
    if (computer.kind !== 'vps') return hosts.includes(computer.id) && !current ? 'fallback' : 'customer'
    const staff = workingOn(activeEmployees, computer)
    const occupied = staff.length
      ? staff.some(({ id }) => id !== currentEmployeeId)
      : activeEmployeeCount > 0 && !current
    return excludeOccupiedVps && occupied ? null : 'hosted'
  }

  const candidates = computers.filter((computer) => isInService(computer) && (!kind || computer.kind === kind))
  const groups = Object.entries(GROUP_LABELS)
    .map(([group, label]) => ({ label, computers: candidates.filter((computer) => groupOf(computer) === group) }))
    .filter((group) => group.computers.length > 0)
  const all = groups.flatMap((group) => group.computers)
  return { groups, all, hiddenExclusiveCount: candidates.length - all.length }
}

/** Ordinary computers with exactly one employee on them. */
export function dedicatableComputers<Computer extends AssignableComputer, Employee extends PlacedEmployee>(
  computers: readonly Computer[],
  employees: readonly Employee[],
  excludedIds: ReadonlySet<string>,
) {
  const candidates = computers.filter((computer) => isInService(computer) && !excludedIds.has(computer.id))
  const eligible = candidates.flatMap((computer) => {
    const [sole, second] = workingOn(employees, computer)
    const special = isOneOf(['dedicated', 'shared_base', 'vm_guest', 'vm_host'], computer.placement?.role)
    return sole && !second && !special ? { computer, sole } : []
  })
  return { eligible, hiddenCount: candidates.length - eligible.length }
}
