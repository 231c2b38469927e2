import type { DesktopQualityPreset } from './preferences'

export interface DesktopRouteInfo {
  route: 'direct' | 'relay'
  pair?: string | null
  rttMs?: number | null
}

interface NetworkHints {
  cellular?: boolean
  saveData?: boolean
}

type Connection = EventTarget & { type?: string; effectiveType?: string; saveData?: boolean }

/** Not every browser has it. */
export const networkConnection = () => (navigator as { connection?: Connection }).connection

export function readNetworkHints(): NetworkHints {
  const connection = networkConnection()
  if (!connection) return {}
  const { type, effectiveType = '', saveData = false } = connection
  return { cellular: type === 'cellular' || ['slow-2g', '2g', '3g'].includes(effectiveType), saveData }
}

function isLanPair(pair?: string | null, rttMs?: number | null): boolean {
  if (!pair || /srflx|relay/.test(pair)) return false
  return typeof rttMs === 'number' ? rttMs < 40 : pair === 'host→host'
}

/** RFB's JPEG quality and compression level, each 0 to 9. */
export function pickDesktopQuality(
  preset: DesktopQualityPreset,
  { route, pair, rttMs, cellular, saveData }: DesktopRouteInfo & NetworkHints,
): [quality: number, compression: number] {
  const isRelayed = route === 'relay'
  if (preset === 'hd') return isRelayed ? [7, 4] : [9, 1]
  if (preset === 'smooth') return isRelayed ? [2, 9] : [4, 8]
  if (isRelayed || cellular || saveData || (rttMs ?? 0) >= 250) return [4, 8]
  return isLanPair(pair, rttMs) ? [8, 2] : [7, 5]
}
