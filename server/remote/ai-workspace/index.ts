import type { AiWorkspaceSession, AiWorkspaceStatus } from '@/core/api/computers/ai-workspaces'
import { flagsOf, requireFlag } from '../../company/flags'
import type { Feature } from '../../feature'
import { conflict, forbidden, found } from '../../http/refusal'
import { type Call, inCompany, type OpenCall, open } from '../../http/route'
import { hashOf, newSecret } from '../../ids'
import { runtimeOf } from '../records'
import { signallingRoutes } from '../roads'
import { endSession, findSession, grantSession } from '../sessions'
import { mayOperate, requireOnline, workplaceOf } from '../workplace'
import { aiWorkspaceService as service } from './channel'
import { examples } from './examples'
import { answerSite, pageFile, threadsAt } from './site'

const UI = '/kovra/t3code/ui'

function openedWorkplace(call: Call) {
  const workplace = workplaceOf(call)
  requireFlag(call, call.company.id, 'kovra_t3code_workspace')
  if (workplace.right.appId) throw forbidden('app_scope_locked')
  return workplace
}

/** A frame sends no login headers: the token in its address is its right. */
function uiSession(call: OpenCall) {
  const session = findSession(call, service, call.param('sessionId'))
  return found(session?.detail.uiTokenHash === hashOf(call.query('t') ?? '') && session, 'Session')
}

const siteRoute = (method: 'GET' | 'POST') =>
  open.waiting(`${method} ${UI}/:sessionId/:resource`, async (call) => {
    const resource = call.param('resource')
    const request = { road: 'relay', method, resource, query: call.query, body: call.bytes } as const
    const session = uiSession(call)
    requireOnline(session.workplace)
    const { body, ...head } = answerSite(call, session, request)
    return new Response(new Uint8Array(body), head)
  })

export const aiWorkspace: Feature = {
  examples,
  routes: [
    inCompany(`GET ${service.base}`, (call): AiWorkspaceStatus => {
      const { computer, right } = workplaceOf(call)
      return {
        enabled: flagsOf(call, call.company.id).kovra_t3code_workspace,
        t3codeAvailable: runtimeOf(call, computer.id).aiWorkspace,
        access: mayOperate(right) ? 'control' : 'view',
      }
    }),

    inCompany(`POST ${service.base}/sessions`, (call): AiWorkspaceSession => {
      const workplace = openedWorkplace(call)
      if (!runtimeOf(call, workplace.computer.id).aiWorkspace) throw conflict('The AI workspace is not installed')
      const mode = mayOperate(workplace.right) ? call.body.oneOf('mode', ['view', 'control']) : 'view'
      const uiToken = newSecret()
      const detail = {
        uiTokenHash: hashOf(uiToken),
        threadId: call.body.optionalText('threadId', 200),
      }
      const { grant } = grantSession(call, service, workplace, { mode, detail })
      return { ...grant, uiToken, uiUrl: `/api${UI}/${grant.sessionId}/index.html?t=${uiToken}` }
    }),
    ...signallingRoutes(service),

    inCompany(`POST ${service.base}/handoff`, (call) => {
      const workplace = openedWorkplace(call)
      if (!mayOperate(workplace.right)) throw forbidden('forbidden')
      const threadId = call.body.optionalText('threadId', 200)
      for (const thread of threadsAt(call, workplace))
        if (thread.isTakenOver && thread.id === (threadId ?? thread.id))
          call.db.aiThreads.update(thread, { isTakenOver: false })
    }),

    // The page's scripts and styles are the same for everybody, and are asked for without a token.
    open(`GET ${UI}/:file`, (call) => {
      const name = call.param('file')
      found(['p2p-sw.js', 'app.js', 'roads.js', 'style.css'].includes(name), 'File')
      const type = name.endsWith('.js') ? 'text/javascript' : 'text/css'
      return new Response(pageFile(name), {
        headers: { 'content-type': `${type}; charset=utf-8`, 'cache-control': 'no-cache' },
      })
    }),
    siteRoute('GET'),
    siteRoute('POST'),
    open(`POST ${UI}/:sessionId/close`, (call) => endSession(call, uiSession(call))),
  ],
}
