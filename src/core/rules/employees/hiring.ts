// Hiring a digital employee, and what may be changed about one afterwards.
import type { Repeatable } from '../../api/common'
import type { AgentConfig, ApiParticipant, Person, PresenceStatus } from '../../api/company/participants'
import type { ComputerKind } from '../../api/computers/computers'
import type { AgentInput } from '../../api/employees/agents'
import { selfServeComputerRefusalKey } from '../computers/computer-choices'
import { fieldsOf, isOneOf, lookUp } from '../values'

export const MIN_JOB_DESCRIPTION_CHARS = 10
export const MAX_STYLE_CHARS = 20_000
export const MAX_BIO_CHARS = 2000

/** The first is a new employee's. */
export const AVATAR_COLORS = [
  '#FFB088',
  '#FFD9D2',
  '#FFB7AF',
  '#F4B740',
  '#7C5CFF',
  '#A593FF',
  '#4FC2F4',
  '#41B5DC',
  '#4FC2A1',
  '#6EC56A',
  '#E9A0E9',
  '#FF7AB6',
] as const

/** What a new employee's form can be filled in with: texts under "ssh.scene.". */
export const SELF_SERVE_SCENE_PRESETS = ['office', 'operations', 'sales', 'finance'] as const

export interface SelfServeHireValues {
  name: string
  role: string
  /** The job description. */
  systemPrompt: string
  computerId?: string | null
}

export function selfServeHirePayload(values: SelfServeHireValues, requestId: string): Repeatable<AgentInput> {
  const role = values.role.trim()
  const computerId = values.computerId?.trim()
  return {
    name: values.name.trim(),
    jobDescription: values.systemPrompt.trim(),
    ...(role && { role }),
    requestId,
    ...(computerId && { computerId }),
  }
}

const HIRE_ERROR_KEYS = {
  self_serve_fields: 'ssh.err.fields',
  entitlement_required: 'ssh.err.entitlement',
  platform_model_gateway_disabled: 'ssh.err.gateway',
  self_serve_no_computer: 'ssh.err.noComputer',
  seat_limit_reached: 'ssh.err.seats',
  platform_model_seat_limit_reached: 'ssh.err.platformSeats',
  hosted_seat_limit_reached: 'ssh.err.hostedSeats',
} as const

export function selfServeHireErrorKey(error: unknown) {
  const { code } = fieldsOf(error)
  return lookUp(HIRE_ERROR_KEYS, code) ?? selfServeComputerRefusalKey(code)
}

export const CONFIG_LOCKED_CODE = 'config_locked'
/** What the platform keeps to itself about an employee that it has locked. */
export const LOCKED_AGENT_FIELDS = ['role', 'systemPrompt', 'model', 'fastModel', 'tools', 'nativeFastMode'] as const

export const isConfigLocked = (agent: AgentConfig | null | undefined) => agent?.configLocked === true

export const stripLockedFields = <Patch extends object>(patch: Patch) =>
  Object.fromEntries(Object.entries(patch).filter(([field]) => !isOneOf(LOCKED_AGENT_FIELDS, field))) as Omit<
    Patch,
    (typeof LOCKED_AGENT_FIELDS)[number]
  >

export const canMoveLockedAgent = (
  currentKind: ComputerKind | undefined,
  targetKind: ComputerKind | undefined,
  engine: string | null | undefined,
) => currentKind === 'local' && targetKind === 'local' && Boolean(engine)

const AGENT_STATUS_ORDER: Record<PresenceStatus, number> = {
  working: 0,
  thinking: 1,
  waiting: 2,
  avail: 3,
  resting: 4,
}

type Listed = Pick<Person, 'name' | 'status'>
const statusRank = ({ status }: Listed) => lookUp(AGENT_STATUS_ORDER, status) ?? 9

/** The directory's order: the busiest first, then by name. */
export const compareEmployees = (locale: string) => (a: Listed, b: Listed) =>
  statusRank(a) - statusRank(b) || a.name.localeCompare(b.name, locale)

interface PersonSummary extends Person {
  departed: boolean
}

export function personSummary(participant: ApiParticipant): PersonSummary {
  const { id, kind, name, role = null, initial, avatarBg, avatarUrl = null, status, departedAt } = participant
  return { id, kind, name, role, initial, avatarBg, avatarUrl, status, departed: Boolean(departedAt) }
}
