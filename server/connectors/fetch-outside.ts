import { lookup } from 'node:dns'
import { once } from 'node:events'
import type { IncomingMessage } from 'node:http'
import { request } from 'node:https'
import type { LookupFunction } from 'node:net'
import { Readable } from 'node:stream'
import { isInternal } from '../connections/addresses'

const WITHOUT_BODY = [204, 205, 304]

/** Judges the address of this very connection: a name that was looked up before may lead elsewhere by now. */
const lookUpOutside: LookupFunction = (name, options, done) =>
  lookup(name, options, (error, found, family) => {
    const addresses = error ? [] : [found].flat().map((each) => (typeof each === 'string' ? each : each.address))
    const leadsInside = addresses.some((hostname) => isInternal({ hostname }))
    done(leadsInside ? new Error(`${name} leads to an internal address`) : error, found, family)
  })

/** `fetch` over https that never reaches into this network, and follows no redirect. */
export async function fetchOutside(address: string | URL, { signal, ...init }: RequestInit = {}): Promise<Response> {
  const { method, body } = init
  const headers = Object.fromEntries(new Headers(init.headers))
  const sent = request(address, { method, headers, signal: signal ?? undefined, lookup: lookUpOutside })
  // It may also fail after the answer has begun, and an error that nobody hears ends the process.
  sent.on('error', () => {}).end(body)
  const answer: IncomingMessage = (await once(sent, 'response'))[0]
  const { statusCode: status = 0 } = answer
  return new Response(WITHOUT_BODY.includes(status) ? null : (Readable.toWeb(answer) as ReadableStream), {
    status,
    headers: Object.entries(answer.headers).map(([name, value]) => [name, String(value)]),
  })
}
