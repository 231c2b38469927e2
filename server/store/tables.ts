import { type Row, Table } from './table'

type Of<Module extends { tables(): object }> = ReturnType<Module['tables']>

/** Every table, by name. Each stands beside its record. */
export interface Tables
  extends ReturnType<typeof import('../http/once').receiptTables>,
    ReturnType<typeof import('../jobs').jobTables>,
    Of<typeof import('../account/records')>,
    Of<typeof import('../billing/records')>,
    Of<typeof import('../calendar/records')>,
    Of<typeof import('../catalogue/records')>,
    Of<typeof import('../company/records')>,
    Of<typeof import('../components/records')>,
    Of<typeof import('../computers/records')>,
    Of<typeof import('../connections/records')>,
    Of<typeof import('../connectors/records')>,
    Of<typeof import('../documents/records')>,
    Of<typeof import('../employees/records')>,
    Of<typeof import('../files/records')>,
    Of<typeof import('../fleet/records')>,
    Of<typeof import('../inbox/records')>,
    Of<typeof import('../knowledge/records')>,
    Of<typeof import('../live/records')>,
    Of<typeof import('../messaging/records')>,
    Of<typeof import('../phone/records')>,
    Of<typeof import('../platform/records')>,
    Of<typeof import('../remote/ai-workspace/records')>,
    Of<typeof import('../remote/desktop/records')>,
    Of<typeof import('../remote/files/records')>,
    Of<typeof import('../remote/records')>,
    Of<typeof import('../remote/terminal/records')>,
    Of<typeof import('../requirements/records')>,
    Of<typeof import('../shipping/records')>,
    Of<typeof import('../templates/records')>,
    Of<typeof import('../web-login/records')>,
    Of<typeof import('../wechat/records')>,
    Of<typeof import('../work/records')> {}

export type RecordIn<Name extends keyof Tables> = NonNullable<ReturnType<Tables[Name]['get']>>

/** Such a record ends with its company. */
export interface OfCompany extends Row {
  companyId: string
}

export const ofCompany = <Record extends OfCompany>() =>
  new Table<Record, 'company'>({ company: (record) => record.companyId })
