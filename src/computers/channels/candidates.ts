// What the candidate lines of a session description say about who can reach whom.

interface SdpCandidate {
  foundation: string
  address: string
  type: string
}

/** From a whole description or from one trickled candidate. Lines of another shape are skipped. */
export const candidatesIn = (sdp: string): SdpCandidate[] =>
  [...sdp.toLowerCase().matchAll(/^(?:a=)?candidate:(\S+) \S+ \S+ \S+ (\S+) \S+ typ (\S+)/gm)].map(
    ([, foundation = '', address = '', type = '']) => ({ foundation, address, type }),
  )

const all = (sdp: string, holds: (candidate: SdpCandidate) => boolean) => {
  const candidates = candidatesIn(sdp)
  return candidates.length > 0 && candidates.every(holds)
}

export const hasOnlyHostCandidates = (sdp: string) => all(sdp, ({ type }) => type === 'host')

/** Only addresses of virtual machines on the computer's own virtual network. */
export const hasOnlyVmLocalCandidates = (sdp: string) =>
  all(sdp, ({ type, address }) => type === 'host' && /^(192\.168\.64|10\.0\.2)\./.test(address))

const UNREACHABLE = /^(127\.|169\.254\.|192\.168\.(5|64)\.|fe80:|::1$)/

export const hasNoReachableCandidate = (sdp: string) =>
  candidatesIn(sdp).every(({ type, address }) => type !== 'srflx' && type !== 'relay' && UNREACHABLE.test(address))
