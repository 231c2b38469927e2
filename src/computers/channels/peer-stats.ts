// What a peer connection's statistics say about the route that it has chosen.

interface Endpoint {
  candidateType?: string
  address?: string
}

async function selectedPair(pc: RTCPeerConnection) {
  const stats = await pc.getStats().catch(() => null)
  const reports = new Map<string, RTCTransportStats & RTCIceCandidatePairStats & Endpoint>()
  stats?.forEach((report, id) => void reports.set(id, report))
  const all = [...reports.values()]
  const pair =
    reports.get(all.find(({ type }) => type === 'transport')?.selectedCandidatePairId ?? '') ??
    all.find(({ type, nominated, state }) => type === 'candidate-pair' && nominated && state === 'succeeded')
  if (!pair) return null
  const seconds = pair.currentRoundTripTime
  return {
    local: reports.get(pair.localCandidateId),
    remote: reports.get(pair.remoteCandidateId),
    rttMs: typeof seconds === 'number' ? Math.max(1, Math.round(seconds * 1000)) : null,
  }
}

/** Whole milliseconds, at least 1. */
export const measureRttMs = async (pc: RTCPeerConnection) => (await selectedPair(pc))?.rttMs ?? null

/** "host↔srflx" */
export async function describeSelectedPair(pc: RTCPeerConnection): Promise<string | null> {
  const { local, remote } = (await selectedPair(pc)) ?? {}
  return local?.candidateType && remote?.candidateType ? `${local.candidateType}↔${remote.candidateType}` : null
}

export interface PairStats {
  pair: string | null
  rttMs: number | null
}

/** The pair as "host→srflx (v6)". */
export async function readSelectedPairStats(pc: RTCPeerConnection): Promise<PairStats> {
  const selected = await selectedPair(pc)
  if (!selected) return { pair: null, rttMs: null }
  const { local, remote, rttMs } = selected
  const family = [local, remote].some((end) => end?.address?.includes(':')) ? ' (v6)' : ''
  return { pair: `${local?.candidateType ?? '?'}→${remote?.candidateType ?? '?'}${family}`, rttMs }
}

export function isPeerConnected({ connectionState, iceConnectionState }: RTCPeerConnection): boolean {
  if (['closed', 'failed', 'disconnected'].includes(connectionState)) return false
  return connectionState === 'connected' || ['connected', 'completed'].includes(iceConnectionState)
}
