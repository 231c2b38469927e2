// The two roads to a service: a direct channel, whose signalling passes through here, and a relay socket.
import type { CandidatePage, DirectAnswer } from '@/core/api/computers/remote-sessions'
import { conflict, forbidden } from '../http/refusal'
import { type Call, inCompany, type Route } from '../http/route'
import type { SocketRoute } from '../realtime/socket-route'
import { Link } from './link'
import { addCandidate, answerOffer } from './peer'
import { runtimeOf } from './records'
import { findSession, redeemTicket, type Service, type Session, serveLink, sessionOf } from './sessions'

const MAX_SDP_LENGTH = 65_536

export function signallingRoutes<Detail>(service: Service<Detail>): Route[] {
  const session = `${service.base}/sessions/:sessionId` as const
  const candidates = `${session}${service.kind === 'files' ? '/direct' : ''}/candidates` as const
  return [
    inCompany.waiting(`POST ${session}/direct`, async (call): Promise<DirectAnswer> => {
      const own = sessionOf(call, service)
      const offer = call.body.object('offer')?.rawText('sdp', MAX_SDP_LENGTH) ?? ''
      if (!runtimeOf(call, own.workplace.computer.id).direct) throw conflict('direct_unavailable')
      if (!redeemTicket(call, own.id, call.body.text('ticket'))) throw forbidden('The ticket is not valid')
      return { answer: { type: 'answer', sdp: await answerOffer(call, own, offer) }, mux: true }
    }),

    inCompany(`POST ${candidates}`, (call) => {
      const own = sessionOf(call, service)
      for (const each of call.body.objects('candidates'))
        addCandidate(call, own, each.rawText('candidate'), each.optionalText('sdpMid') ?? '0')
    }),

    // The answer has held them all.
    inCompany(`GET ${candidates}`, (call): CandidatePage => {
      sessionOf(call, service)
      return { candidates: [], next: Number(call.query('after')) || 0, done: true }
    }),
  ]
}

/** List `route` among the socket routes; `pathFor` is the single-use address that a session's answer hands out. */
export function relayOf<Detail>(service: Service<Detail>) {
  const route: SocketRoute<string> = {
    path: `/api/kovra/relay/${service.kind}`,
    open(app, socket, { subject: sessionId }) {
      const session = findSession(app, service, sessionId)
      if (!session || !runtimeOf(app, session.workplace.computer.id).relay) return socket.close()
      serveLink(app, session, Link.overSocket(app, socket))
    },
  }
  const pathFor = (call: Call, { id }: Session<Detail>) =>
    `${route.path}?ticket=${call.tickets.issue(route, call.session, id)}`
  return { route, pathFor }
}
