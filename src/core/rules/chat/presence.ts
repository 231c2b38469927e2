import type { PresenceStatus } from '../../api/company/participants'
import type { Tone } from '../tone'
import { oneOf } from '../values'

export const PRESENCE_STATUSES: readonly PresenceStatus[] = ['avail', 'working', 'thinking', 'waiting', 'resting']

export const normalizePresence = (value: unknown): PresenceStatus => oneOf(PRESENCE_STATUSES, value, 'resting')

export const PRESENCE_TONES: Record<PresenceStatus, Tone> = {
  avail: 'green',
  working: 'blue',
  thinking: 'purple',
  waiting: 'amber',
  resting: 'gray',
}

/** Each presence light has a token of its name. */
export const presenceColor = (status: unknown) => `var(--${normalizePresence(status)})`

/** How the phone's participant sheet words a status; any other is `mpinfo.statusIdle`. */
export const MOBILE_INFO_STATUS_KEYS = {
  avail: 'mpinfo.statusAvail',
  working: 'mpinfo.statusWorking',
  thinking: 'mpinfo.statusThinking',
  waiting: 'mpinfo.statusWaiting',
  resting: 'mpinfo.statusResting',
} as const

/** How the members popover words a status; any other is `status.idle`. */
export const AGENT_LIST_STATUS_KEYS = {
  avail: 'magents.statusAvail',
  working: 'magents.statusWorking',
  thinking: 'magents.statusThinking',
  waiting: 'magents.statusWaiting',
  resting: 'magents.statusResting',
} as const

/** How the participant panel words a status; any other is `common.idle`. */
export const INFO_STATUS_KEYS = {
  avail: 'info.statusAvail',
  working: 'info.statusWorking',
  thinking: 'info.statusThinking',
  waiting: 'info.statusWaiting',
  resting: 'info.statusResting',
} as const
