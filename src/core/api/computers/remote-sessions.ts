// Desktop, terminal and AI workspace of a work computer set up their direct channels in the same way.
import { buildQuery, get, path, post } from '../request'

export type RemoteMode = 'view' | 'control'

export interface IceServer {
  urls: string | string[]
  username?: string
  credential?: string
}

export interface RemoteSession {
  sessionId: string
  ticket: string
  iceServers: IceServer[]
}

export interface SessionDescription<Type extends 'offer' | 'answer'> {
  type: Type
  sdp: string
}

export interface DirectAnswer {
  answer: SessionDescription<'answer'>
  /** Further channels may share this connection. */
  mux?: boolean
}

export interface IceCandidate {
  candidate?: string
  sdpMid?: string | null
  sdpMLineIndex?: number | null
  usernameFragment?: string | null
}

export interface CandidatePage {
  candidates: IceCandidate[]
  next: number
  done: boolean
}

type Service = 'desktops' | 'terminals' | 't3code'

/** Makes the addresses of one service: `agentId` names the employee whose share of the computer is meant. */
export const addressesOf = (service: Service) => (computerId: string, rest: string, agentId?: string) =>
  path`/kovra/${service}/${computerId}` + rest + buildQuery({ agentId })

export function signallingOf(service: Service) {
  const at = addressesOf(service)
  return {
    direct: (
      computerId: string,
      sessionId: string,
      ticket: string,
      offer: SessionDescription<'offer'>,
      trickle = service !== 'desktops',
      agentId?: string,
    ) =>
      post<DirectAnswer>(at(computerId, path`/sessions/${sessionId}/direct`, agentId), {
        ticket,
        offer,
        // A desktop knows "trickle" only as true or absent.
        trickle: service === 'desktops' ? trickle || undefined : trickle,
      }),
    sendCandidates: (
      computerId: string,
      sessionId: string,
      candidates: IceCandidate[],
      done: boolean,
      agentId?: string,
    ) => post(at(computerId, path`/sessions/${sessionId}/candidates`, agentId), { candidates, done }),
    /** The server holds the request for up to `wait` seconds while it has none. */
    readCandidates: (computerId: string, sessionId: string, after: number, wait = 8, agentId?: string) =>
      get<CandidatePage>(
        at(computerId, path`/sessions/${sessionId}/candidates`) + buildQuery({ after, wait, agentId }),
      ),
    upgrade: (computerId: string, sessionId: string, agentId?: string) =>
      post<{ upgraded: boolean }>(at(computerId, path`/sessions/${sessionId}/upgrade`, agentId), {}),
  }
}

export type Signalling = Omit<ReturnType<typeof signallingOf>, 'upgrade'>
