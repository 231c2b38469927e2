import { type Row, Table } from './table'

export type Tables = ReturnType<typeof import('../tables').createTables>

export type RecordIn<Name extends keyof Tables> = NonNullable<ReturnType<Tables[Name]['get']>>

/** Such a record ends with its company. */
export interface OfCompany extends Row {
  companyId: string
}

export const ofCompany = <Record extends OfCompany>() =>
  new Table<Record, 'company'>({ company: (record) => record.companyId })
