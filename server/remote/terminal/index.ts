import type { RemoteSession } from '@/core/api/computers/remote-sessions'
import type { AiSessionItem } from '@/core/api/computers/terminals'
import type { Feature } from '../../feature'
import { conflict, forbidden, found } from '../../http/refusal'
import { type Call, inCompany } from '../../http/route'
import { runtimeOf } from '../records'
import { relayOf, signallingRoutes } from '../roads'
import { grantSession, sessionOf } from '../sessions'
import { mayOperate, requireOnline, workplaceOf } from '../workplace'
import { furnishesWorkspace } from '../workspace'
import { examples, furnishRepository } from './examples'
import { gridIn, mayTypeInto, terminalService as service } from './link'
import { isMadeOnDemand, stopTerminals, Terminals } from './terminals'
import { activityOf } from './views'

const RESPONSES = { approve: '\r', approve_y: 'y\r', reject: '\x1b', interrupt: '\x03' }
const relay = relayOf(service)

function terminalWorkplace(call: Call) {
  const workplace = workplaceOf(call)
  if (workplace.right.appId) throw forbidden('app_scope_locked')
  return workplace
}

export const terminal: Feature = {
  examples,
  hooks: [furnishesWorkspace.with(furnishRepository)],
  socketRoutes: [relay.route],
  stop: stopTerminals,
  routes: [
    inCompany(`GET ${service.base}`, (call): { terminalAvailable: boolean } => ({
      terminalAvailable: runtimeOf(call, terminalWorkplace(call).computer.id).terminal,
    })),

    inCompany(`POST ${service.base}/sessions`, (call): RemoteSession & { path: string } => {
      const workplace = terminalWorkplace(call)
      if (!runtimeOf(call, workplace.computer.id).terminal) throw conflict('This computer has no terminal')
      const name = call.body.text('tmuxSession', 64)
      found(isMadeOnDemand(name) || new Terminals(call, workplace).find(name)?.status === 'running', 'Session')
      const mayControl = mayOperate(workplace.right) && mayTypeInto(call, workplace, call.user.id, name)
      const mode = mayControl ? call.body.oneOf('mode', ['view', 'control']) : 'view'
      const { session, grant } = grantSession(call, service, workplace, {
        mode,
        detail: { name, grid: gridIn(call.body) },
      })
      return { ...grant, path: relay.pathFor(call, session) }
    }),
    ...signallingRoutes(service),

    inCompany(`POST ${service.base}/sessions/:sessionId/upgrade`, (call): { upgraded: boolean } => {
      const session = sessionOf(call, service)
      const { right } = workplaceOf(call, session.workplace.employee?.id)
      const upgraded = mayOperate(right) && mayTypeInto(call, session.workplace, call.user.id, session.detail.name)
      if (upgraded) session.mode = 'control'
      return { upgraded }
    }),

    inCompany(`GET ${service.base}/activity`, (call): { items: AiSessionItem[]; canControl: boolean } => {
      const workplace = terminalWorkplace(call)
      const isOn = workplace.computer.status !== 'offline'
      return { items: isOn ? activityOf(new Terminals(call, workplace)) : [], canControl: mayOperate(workplace.right) }
    }),

    inCompany(`POST ${service.base}/sessions/:sessionName/respond`, (call) => {
      const workplace = terminalWorkplace(call)
      if (!mayOperate(workplace.right)) throw forbidden('forbidden')
      requireOnline(workplace)
      const terminals = new Terminals(call, workplace)
      const { name, cli, status, activityState } = terminals.get(call.param('sessionName'))
      const action = call.body.oneOf('action', ['approve', 'approve_y', 'reject', 'interrupt'])
      // A second answer to one question would be typed as the next request.
      const isAwaited = action === 'interrupt' || activityState === 'waiting_approval'
      if (cli === 'shell' || status !== 'running' || !isAwaited)
        throw conflict('The session is not waiting for an answer')
      terminals.programOf(name)?.input(RESPONSES[action])
    }),
  ],
}
