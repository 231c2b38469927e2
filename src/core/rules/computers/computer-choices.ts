// Where an employee can be put: how computers are named, and how a self-serve form offers them.
import type { ComputerChoice } from '../../api/employees/self-serve'
import { lookUp } from '../values'

export interface PlacedComputer {
  name: string
  placement?: { role?: string | null; hostComputerName?: string | null; multiSlot?: boolean } | null
  detectedEngines?: readonly { desktopMode?: string }[] | null
}

const GENERATED_BASE_NAME = /^shared-base-[a-z0-9]+$/i

/** A shared base that nobody has named is called after the machine that it runs on. The operators' console is Chinese. */
export function computerDisplayName({ name, placement }: PlacedComputer, sharedBase = '共享 Linux 底座'): string {
  const host = placement?.role === 'shared_base' && placement.hostComputerName
  return host && GENERATED_BASE_NAME.test(name) ? `${sharedBase} · ${host}` : name
}

export const isMultiSlotComputer = ({ placement, detectedEngines }: PlacedComputer) =>
  placement?.role === 'shared_base' ||
  placement?.multiSlot === true ||
  Boolean(detectedEngines?.some(({ desktopMode }) => desktopMode === 'multi_slot'))

type ChoiceFlags = Pick<ComputerChoice, 'current' | 'sharedBase' | 'sharedBaseHost' | 'selectable' | 'online'>

/** A shared base's host comes last: its base is the better choice. */
const rank = ({ sharedBaseHost, selectable }: ChoiceFlags) => (sharedBaseHost ? 2 : selectable ? 0 : 1)

export function groupSelfServeComputers<Choice extends ChoiceFlags>(
  choices: readonly Choice[],
  { withoutCurrent = false } = {},
) {
  const offered = choices.filter(({ current }) => !(withoutCurrent && current)).sort((a, b) => rank(a) - rank(b))
  return {
    sharedBases: offered.filter(({ sharedBase }) => sharedBase),
    own: offered.filter(({ sharedBase }) => !sharedBase),
  }
}

export const hasSelectableComputer = (choices: readonly ChoiceFlags[] | null | undefined) =>
  Boolean(choices?.some(({ selectable }) => selectable))

export function selfServeComputerStatusKey({ online, selectable }: ChoiceFlags) {
  if (online) return 'ssh.computer.online'
  return selectable ? 'ssh.computer.offlineWaits' : 'ssh.computer.offline'
}

export const selfServeHostHintKey = ({ sharedBaseHost }: ChoiceFlags) =>
  sharedBaseHost ? 'ssh.computer.hostHint' : null

const UNAVAILABLE_KEYS = {
  current_computer: 'ssh.computer.current',
  dedicated_to_other_employee: 'ssh.computer.why.dedicated',
  other_employee_vm: 'ssh.computer.why.otherVm',
  missing_tvh: 'ssh.computer.why.missingRuntime',
} as const

export const selfServeUnavailableKey = (reason: string | null | undefined) =>
  reason ? (lookUp(UNAVAILABLE_KEYS, reason) ?? 'ssh.computer.why.notAssignable') : null

export const isNoOtherComputerBlock = (reason: string | null | undefined) => reason === 'no_other_computer'

const REFUSAL_KEYS = {
  self_serve_computer_not_own: 'ssh.computer.err.notOwn',
  self_serve_computer_unavailable: 'ssh.computer.err.unavailable',
} as const

export const selfServeComputerRefusalKey = (code: unknown) => lookUp(REFUSAL_KEYS, code) ?? null

/** Of any move to another computer, also of one that takes its memory and files along. */
export const MOVE_REFUSAL_KEYS = {
  self_serve_computer_not_own: 'emp.computer.err.notOwn',
  self_serve_computer_unchanged: 'emp.computer.err.unchanged',
  self_serve_computer_unplaced: 'emp.computer.err.unplaced',
  self_serve_computer_busy: 'emp.computer.err.busy',
  self_serve_computer_choice_off: 'emp.computer.err.off',
  computer_migration_in_progress: 'cm.err.computer_migration_in_progress',
} as const

const CHANGE_ERROR_KEYS = {
  ...MOVE_REFUSAL_KEYS,
  self_serve_computer_fields: 'emp.computer.err.fields',
  config_locked: 'emp.computer.err.off',
} as const

export const computerChangeErrorKey = (code: unknown) => lookUp(CHANGE_ERROR_KEYS, code) ?? null

export const computerMovedKey = ({ online }: ChoiceFlags) =>
  online ? 'emp.computer.moved' : 'emp.computer.movedOffline'

const BLOCK_KEYS = {
  not_on_own_computer: 'emp.computer.block.hosted',
  no_other_computer: 'emp.computer.block.noOther',
  runs_in_progress: 'emp.computer.block.busy',
  unplaced: 'emp.computer.block.unplaced',
  computer_migration_in_progress: 'emp.computer.block.moving',
} as const

export const computerChangeBlockKey = (reason: unknown) => lookUp(BLOCK_KEYS, reason) ?? null
