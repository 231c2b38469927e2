import type { SeatUsage } from '../../api/billing/credits'

type SeatGaugeLevel = 'ok' | 'near' | 'full'

/** A company's first employee of this template takes no seat. */
export const STEWARD_BLUEPRINT_ID = 'bp-kovra-steward'

const SEAT_GAUGE_NEAR_RATIO = 0.8

export const SEAT_GAUGE_COLORS: Record<SeatGaugeLevel, string> = {
  ok: 'var(--kv-text-2)',
  near: 'var(--kv-amber)',
  full: 'var(--kv-red)',
}

/** A `limit` of `null` is no limit. */
export function seatGaugeLevel(used: number, limit: number | null): SeatGaugeLevel {
  if (limit === null) return 'ok'
  if (limit <= 0 || used >= limit) return 'full'
  return used / limit >= SEAT_GAUGE_NEAR_RATIO ? 'near' : 'ok'
}

/** A self-serve hire takes a seat of both pools; `null` when neither has a limit. */
export function selfServeSeatsLeft({
  agents,
  platformModelAgents,
}: Pick<SeatUsage, 'agents' | 'platformModelAgents'>): number | null {
  const left = [agents, platformModelAgents].flatMap(({ limit, used }) =>
    limit === null ? [] : Math.max(0, limit - used),
  )
  return left.length > 0 ? Math.min(...left) : null
}
