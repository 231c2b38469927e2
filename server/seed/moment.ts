import type { Iso } from '@/core/api/common'
import { fromNow, HOUR, MINUTE } from '../time'

/** Before the first start: "26m", "2h", or days and a local time of day, "3d 10:20". Negative numbers lie ahead. */
export type Moment = `${number}m` | `${number}h` | `${number}d ${number}:${string}`

export function at(moment: Moment): Iso {
  const amount = Number.parseFloat(moment)
  if (!moment.includes('d')) return fromNow(-amount * (moment.endsWith('h') ? HOUR : MINUTE))
  const [hours = 0, minutes = 0] = moment.slice(moment.indexOf(' ')).split(':').map(Number)
  const today = new Date()
  return new Date(today.getFullYear(), today.getMonth(), today.getDate() - amount, hours, minutes).toISOString()
}
