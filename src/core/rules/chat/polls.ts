import type { ProductKey } from '../../i18n'
import { lookUp } from '../values'

export const MIN_POLL_OPTIONS = 2
export const MAX_POLL_OPTIONS = 10

/** Keys of the product layer, in the order in which the choices are offered. */
export const POLL_EXPIRY_LABELS = {
  none: 'chat.pollExpiry.none',
  '1h': 'chat.pollExpiry.1h',
  '6h': 'chat.pollExpiry.6h',
  '1d': 'chat.pollExpiry.1d',
  '3d': 'chat.pollExpiry.3d',
} as const satisfies Record<string, ProductKey>

export type PollExpiry = keyof typeof POLL_EXPIRY_LABELS

const EXPIRY_MINUTES = { '1h': 60, '6h': 360, '1d': 1440, '3d': 4320 }

export const pollExpiryMinutes = (choice: string): number | null => lookUp(EXPIRY_MINUTES, choice) ?? null
