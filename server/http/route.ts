import type { App } from '../app'
import type { CompanyRecord, MemberRecord } from '../company/records'
import type { NoPromise } from '../store/store'
import type { OfCompany } from '../store/tables'
import type { Body } from './body'
import type { Identity } from './identity'
import { companiesOf, memberOf, requireManager, requireOwner } from './membership'
import { forbidden, found, Refusal } from './refusal'

/** One request, with the whole server at hand. */
export interface OpenCall extends App {
  identity: Identity | undefined
  readonly body: Body
  /** Empty for a route that reads the `request` itself. */
  bytes: Buffer
  request: Request
  /** As the caller reached us, for links that they will hand on. */
  origin: string
  param(name: string): string
  query(name: string): string | undefined
  header(name: string): string | undefined
}

export type PersonCall = OpenCall & Identity
export type Call = PersonCall & { company: CompanyRecord; member: MemberRecord }

type Address = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`

export type Guard = 'open' | 'signedIn' | 'inCompany' | 'asManager' | 'asOwner' | 'asOperator'

/** What a handler returns is the answer; nothing is `{}`. */
export interface Route {
  address: Address
  guard: Guard
  /** It reads the request's body itself, once it has let the caller in. */
  streams?: boolean
  handle(call: OpenCall): unknown
}

function person(call: OpenCall): PersonCall {
  if (!call.identity) throw new Refusal(401, 'Sign in first')
  return Object.assign(call, call.identity)
}

/** The company is the address's `:companyId`, else the one in the header, else the person's first. */
function member(request: OpenCall, requireRole?: (member: MemberRecord) => void): Call {
  const call = person(request)
  const named = call.param('companyId') || call.header('x-company-id')
  const company = call.db.companies.get(named ?? companiesOf(call, call.user.id)[0]?.id)
  const member = company && memberOf(call, company.id, call.user.id)
  if (!member) throw forbidden('You do not belong to this company')
  requireRole?.(member)
  return Object.assign(call, { company, member })
}

function operator(request: OpenCall): PersonCall {
  const call = person(request)
  if (!call.user.operator) throw forbidden('Only for platform operators')
  return call
}

function guarded<Admitted>(guard: Guard, admit: (call: OpenCall) => Admitted) {
  /** The handler is one write, so it can't wait for anything. */
  const route = <Answer>(address: Address, handle: (call: Admitted) => NoPromise<Answer>): Route => ({
    address,
    guard,
    handle: (call) => call.store.write<Answer>(() => handle(admit(call))),
  })
  /** The handler runs outside any write. Whatever it has read may be stale after an `await`; it changes records in a `store.write` of its own. */
  route.waiting = (address: Address, handle: (call: Admitted) => Promise<unknown>): Route => ({
    address,
    guard,
    handle: (call) => handle(admit(call)),
  })
  /** Like a waiting one, for a body that is too large for `bytes` or has a limit of its own. */
  route.streaming = (address: Address, handle: (call: Admitted) => Promise<unknown>): Route => ({
    ...route.waiting(address, handle),
    streams: true,
  })
  return route
}

export const open = guarded('open', (call) => call)
export const signedIn = guarded('signedIn', person)
export const inCompany = guarded('inCompany', member)
export const asManager = guarded('asManager', (call) => member(call, requireManager))
export const asOwner = guarded('asOwner', (call) => member(call, requireOwner))
/** An operator is no member: the call has no company. */
export const asOperator = guarded('asOperator', operator)

/** The record that the address names, or another `id`, if it is this company's. */
export function recordOf<Record extends OfCompany>(
  call: Call,
  table: { get(id: string): Record | undefined },
  what: string,
  id = call.param('id'),
): Record {
  const record = table.get(id)
  return found(record?.companyId === call.company.id && record, what)
}
