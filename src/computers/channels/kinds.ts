// All that differs between the kinds of direct channel while one is being opened.
import { filesSignalling } from '@/core/api/computers/files'
import type { Signalling } from '@/core/api/computers/remote-sessions'
import { extendedApi } from '@/core/api/extended'
import type { ChannelKind } from '@/core/rules/computers/channels'
import { hasNoReachableCandidate, hasOnlyHostCandidates, hasOnlyVmLocalCandidates } from './candidates'
import { describeSelectedPair, measureRttMs, type PairStats, readSelectedPairStats } from './peer-stats'

export interface KindRules {
  signalling: Signalling
  /** The offer goes out with the first candidate of such a type, at the end of gathering, or after `offerWaitMs`. */
  earlyOfferOn: string[]
  offerWaitMs: number
  /** Later candidates gather for this long, and their posts go in order. `null`: each is posted at once. */
  flushMs: number | null
  pollWaitS: number
  /** Short where the answer shows that only a local network, or none, can work. */
  openTimeoutMs(answerSdp: string): number
  /** Keeps polling after a failure, and waits out its whole time-out. */
  persistent?: true
  measure(pc: RTCPeerConnection): Promise<Partial<PairStats>>
}

const rttOnly = async (pc: RTCPeerConnection) => ({ rttMs: await measureRttMs(pc) })

export const CHANNEL_KINDS: Record<ChannelKind, KindRules> = {
  files: {
    signalling: filesSignalling,
    earlyOfferOn: ['srflx', 'prflx', 'relay'],
    offerWaitMs: 600,
    flushMs: null,
    pollWaitS: 5,
    openTimeoutMs: (sdp) => (hasOnlyHostCandidates(sdp) ? 2500 : 5000),
    measure: async (pc) => ({ pair: await describeSelectedPair(pc) }),
  },
  terminal: {
    signalling: {
      direct: extendedApi.terminalDirect,
      sendCandidates: extendedApi.terminalSendCandidates,
      readCandidates: extendedApi.terminalReadCandidates,
    },
    earlyOfferOn: ['srflx'],
    offerWaitMs: 500,
    flushMs: 40,
    pollWaitS: 8,
    openTimeoutMs: (sdp) => (hasNoReachableCandidate(sdp) ? 900 : 8500),
    measure: rttOnly,
  },
  t3code: {
    signalling: {
      direct: extendedApi.t3codeDirect,
      sendCandidates: extendedApi.t3codeSendCandidates,
      readCandidates: extendedApi.t3codeReadCandidates,
    },
    earlyOfferOn: ['srflx'],
    offerWaitMs: 1500,
    flushMs: 40,
    pollWaitS: 8,
    openTimeoutMs: (sdp) => (hasOnlyVmLocalCandidates(sdp) ? 2500 : 10_000),
    measure: rttOnly,
  },
  rfb: {
    signalling: {
      direct: extendedApi.desktopDirect,
      sendCandidates: extendedApi.desktopSendCandidates,
      readCandidates: extendedApi.desktopReadCandidates,
    },
    earlyOfferOn: ['srflx'],
    offerWaitMs: 600,
    flushMs: 50,
    pollWaitS: 8,
    openTimeoutMs: () => 15_000,
    persistent: true,
    measure: readSelectedPairStats,
  },
}
