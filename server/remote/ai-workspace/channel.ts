import { encodeP2PFrame, P2PFrameDecoder } from '@/core/rules/computers/p2p-frames'
import { stringOrEmpty, type UnknownRecord } from '@/core/rules/values'
import type { App } from '../../app'
import type { Link } from '../link'
import type { Service, Session } from '../sessions'
import { answerSite, type Opening } from './site'

function serve(app: App, link: Link, session: Session<Opening>): void {
  const decoder = new P2PFrameDecoder()

  /** The path only names one of the site's handlers; nothing is ever fetched from it. */
  function answer({ id, method, path }: UnknownRecord, body: Uint8Array): void {
    const [, resource = '', search] = stringOrEmpty(path).match(/([^/?]*)(?:\?(.*))?$/) ?? []
    const query = new URLSearchParams(search)
    const request = { method: stringOrEmpty(method), resource, query: (name: string) => query.get(name), body }
    const { body: payload, ...head } = answerSite(app, session, { road: link.road, ...request })
    link.write(
      encodeP2PFrame({ __kovraProxy: 'http_res', id, ...head }, method === 'HEAD' ? new Uint8Array() : payload),
    )
  }

  link.onMessage = (message) => {
    if (typeof message === 'string') return
    try {
      for (const frame of decoder.push(message))
        if (frame.kind === 'binary' && frame.meta.__kovraProxy === 'http_req') answer(frame.meta, frame.payload)
    } catch {
      link.close()
    }
  }
}

export const aiWorkspaceService: Service<Opening> = {
  kind: 't3code',
  base: '/kovra/t3code/:id',
  flag: 'kovra_t3code_workspace',
  allows: (right) => !right.appId,
  serve,
}
