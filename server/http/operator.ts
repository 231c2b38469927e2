// What routes read of their address and query: all lists, and the operators' console.
import type { Page } from '@/core/api/platform/companies'
import { found } from './refusal'
import type { OpenCall } from './route'

const MAX_PAGE_SIZE = 200

/** The company that the address or its query names. */
export const companyAt = (call: OpenCall) =>
  found(call.db.companies.get(call.param('companyId') || call.query('companyId')), 'Company')

export function countIn(call: OpenCall, name: string, fallback: number): number {
  const text = call.query(name) ?? ''
  return /^\d{1,15}$/.test(text) ? Number(text) : fallback
}

export const limitIn = (call: OpenCall, usual: number) =>
  Math.min(countIn(call, 'limit', usual) || usual, MAX_PAGE_SIZE)

/** An offset past the end gives the last page. */
export function pageOf<Row>(rows: Row[], wanted: number, limit: number): Page<Row> {
  const offset = wanted < rows.length ? wanted : Math.max(0, Math.ceil(rows.length / limit) - 1) * limit
  return { rows: rows.slice(offset, offset + limit), total: rows.length, offset, limit }
}

export function matching<Row>(
  rows: Row[],
  search: string | undefined,
  textsOf: (row: Row) => (string | undefined)[],
): Row[] {
  const needle = search?.trim().toLowerCase() ?? ''
  return rows.filter((row) => textsOf(row).some((text) => text?.toLowerCase().includes(needle)))
}

/**
 * One page of the rows that `q` and `filter` leave, and how many each filter would leave. With `identityOnly`, a search
 * finds a row by its own name and id, and not by those of what it belongs to.
 */
export function directoryOf<Row extends { id: string; name?: string }>(
  call: OpenCall,
  rows: Row[],
  textsOf: (row: Row) => (string | undefined)[],
  filters: Record<string, (row: Row) => boolean>,
) {
  const searched = matching(rows, call.query('q'), call.query('identityOnly') ? ({ id, name }) => [id, name] : textsOf)
  const left = new Map(
    Object.entries({ all: () => true, ...filters }).map(([key, keeps]) => [key, searched.filter(keeps)]),
  )
  return {
    ...pageOf(left.get(call.query('filter') ?? 'all') ?? searched, countIn(call, 'offset', 0), limitIn(call, 25)),
    counts: Object.fromEntries([...left].map(([key, kept]) => [key, kept.length])),
  }
}
