import type { Identity } from '../account/sessions'
import type { App } from '../app'
import { companiesOf, memberOf } from '../company/membership'
import type { CompanyRecord, MemberRecord, OfCompany } from '../store/records'
import type { Body } from './body'
import { forbidden, found, Refusal } from './refusal'

/** One request, with the whole server at hand. */
export interface OpenCall extends App {
  identity: Identity | undefined
  readonly body: Body
  bytes: Buffer
  /** As the caller reached us, for links that they will hand on. */
  origin: string
  param(name: string): string
  query(name: string): string | undefined
  header(name: string): string | undefined
}

export type PersonCall = OpenCall & Identity
export type Call = PersonCall & { company: CompanyRecord; member: MemberRecord }

type Address = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`

/** A handler runs as one write. What it returns is the answer; nothing is `{}`. */
export interface Route {
  address: Address
  handle(call: OpenCall): unknown
}

function asPerson(call: OpenCall): PersonCall {
  if (!call.identity) throw new Refusal(401, 'Sign in first')
  return Object.assign(call, call.identity)
}

function asMember(call: PersonCall, companyId: string | undefined): Call {
  const company = call.db.companies.get(companyId ?? companiesOf(call, call.user.id)[0]?.id)
  const member = company && memberOf(call, company.id, call.user.id)
  if (!member) throw forbidden('You do not belong to this company')
  return Object.assign(call, { company, member })
}

export const open = (address: Address, handle: (call: OpenCall) => unknown): Route => ({ address, handle })

export const signedIn = (address: Address, handle: (call: PersonCall) => unknown) =>
  open(address, (call) => handle(asPerson(call)))

/** The company is the address's `:companyId`, else the one in the header, else the person's first. */
export const inCompany = (address: Address, handle: (call: Call) => unknown) =>
  signedIn(address, (call) => handle(asMember(call, call.param('companyId') || call.header('x-company-id'))))

/** The record that the address names, if it is this company's. */
export function recordOf<Record extends OfCompany>(
  call: Call,
  table: { get(id: string): Record | undefined },
  what: string,
): Record {
  const record = table.get(call.param('id'))
  return found(record?.companyId === call.company.id && record, what)
}
