// Finds the road for one RFB session: a direct channel, at the second try if need be, else the relay.
import type { DesktopOutcome } from '@/core/api/computers/desktops'
import type { RemoteMode, RemoteSession } from '@/core/api/computers/remote-sessions'
import { extendedApi } from '@/core/api/extended'
import { kovraClientKind } from '@/core/device/surface'
import { wsOrigin } from '@/core/transport/origin'
import { candidatesIn } from '../channels/candidates'
import type { DirectChannel } from '../channels/direct-channel'
import { openDirectChannel } from '../channels/open-channel'
import { networkConnection } from './quality'

export interface DesktopPlace {
  computerId: string
  agentId?: string
}

export interface Road {
  sessionId: string
  /** A direct channel, or the relay's address. */
  transport: DirectChannel | string
  /** A direct attempt's report waits for this, to say how long the picture took. */
  report?(firstFrameMs?: number): void
}

const MAPPED_FOUNDATION = 'kovraportmap'

/** "host×2 srflx×1" */
export function countCandidateTypes(sdp: string): string {
  const types = candidatesIn(sdp).map(({ type }) => type)
  return [...new Set(types)].map((type) => `${type}×${types.filter((each) => each === type).length}`).join(' ')
}

export function readSrflxAddresses(sdp: string): string | undefined {
  const addresses = candidatesIn(sdp).flatMap(({ type, address }) => (type === 'srflx' ? address : []))
  return [...new Set(addresses)].sort().join(',') || undefined
}

async function openDesktopDirectChannel(place: DesktopPlace, grant: RemoteSession) {
  const began = performance.now()
  const { channel, offerSdp, answerSdp, trickle, ...attempt } = await openDirectChannel('rfb', { ...place, grant })
  const offered = candidatesIn([answerSdp, ...(trickle?.got ?? [])].join('\n'))
  const outcome: DesktopOutcome = {
    ...attempt,
    ms: attempt.reason === 'unsupported' ? 0 : Math.round(performance.now() - began),
    pair: channel?.pair ?? undefined,
    offer: offerSdp && countCandidateTypes(offerSdp),
    answer: answerSdp && countCandidateTypes(answerSdp),
    mapped: answerSdp ? offered.some(({ foundation }) => foundation === MAPPED_FOUNDATION) : undefined,
    trickle: trickle && `sent ${trickle.sent} got ${trickle.got.length}`,
  }
  return { channel, outcome, viewer: readSrflxAddresses(offerSdp ?? '') }
}

function reportDesktopOutcome(place: DesktopPlace, sessionId: string, outcome: DesktopOutcome, viewer?: string): void {
  const connection = networkConnection()
  const network = connection?.type ?? connection?.effectiveType
  const report = { ...outcome, viewer, network, client: kovraClientKind(), public: Boolean(viewer) }
  extendedApi.desktopOutcome(place.computerId, sessionId, report, place.agentId).catch(() => {})
}

/** Once `isWanted` says no, it asks for nothing more; a road that it still returns is the caller's to close. */
export async function findRoad(
  place: DesktopPlace,
  mode: RemoteMode,
  isWanted: () => boolean,
): Promise<Road | 'unavailable' | 'unreachable'> {
  const newSession = () => extendedApi.desktopSession(place.computerId, mode, place.agentId)
  const first = await newSession()
  let reason = 'error'
  for (let tries = 0; tries < 2 && reason === 'error' && isWanted(); tries++) {
    const grant = tries ? await newSession() : first
    const { channel, outcome, viewer } = await openDesktopDirectChannel(place, grant)
    const report = (firstFrameMs?: number) =>
      reportDesktopOutcome(place, grant.sessionId, { ...outcome, firstFrameMs }, viewer)
    if (channel) return { sessionId: grant.sessionId, transport: channel, report }
    report()
    reason = outcome.reason
  }
  if (first.relay === false || !isWanted()) return reason === 'unavailable' ? reason : 'unreachable'
  const { sessionId, path } = await newSession()
  return { sessionId, transport: wsOrigin() + path }
}
