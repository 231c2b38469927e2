import { type Row, Table } from './table'

/** Every table, by name. A feature adds its own to this interface, beside their records. */
// biome-ignore lint/suspicious/noEmptyInterface: the features fill it
export interface Tables {}

export type RecordIn<Name extends keyof Tables> = NonNullable<ReturnType<Tables[Name]['get']>>

/** Such a record ends with its company. */
export interface OfCompany extends Row {
  companyId: string
}

export const ofCompany = <Record extends OfCompany>() =>
  new Table<Record, 'company'>({ company: (record) => record.companyId })
