import type { BaseKey } from '../../i18n'

const MORNING_HOUR = 9

const minutesAhead =
  (minutes: number) =>
  (now = new Date()) =>
    new Date(now.getTime() + minutes * 60_000)

const morningOf = (now: Date, daysAhead: number) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + daysAhead, MORNING_HOUR)

/** The end is worked out when the entry is chosen, not when the menu is drawn. */
export const MUTE_PRESETS = [
  { key: 'convo.mute15m', until: minutesAhead(15) },
  { key: 'convo.mute1h', until: minutesAhead(60) },
  { key: 'convo.mute8h', until: minutesAhead(8 * 60) },
  { key: 'convo.mute24h', until: minutesAhead(24 * 60) },
  { key: 'convo.muteTomorrow', until: (now = new Date()) => morningOf(now, 1) },
  { key: 'convo.muteMonday', until: (now = new Date()) => morningOf(now, (8 - now.getDay()) % 7 || 7) },
] as const satisfies { key: BaseKey; until(now?: Date): Date }[]
