import type { CompanyDirectoryRow, CompanyList, DirectoryPage, DirectorySummary } from '@/core/api/platform/companies'
import type { ConnectionDirectoryRow } from '@/core/api/platform/connections'
import type { ComputerDirectoryRow, EmployeeDirectoryRow } from '@/core/api/platform/fleet'
import { beijingDate } from '@/core/rules/billing/beijing-days'
import { sumOf } from '@/core/rules/lists'
import { bySeverity, companyAlerts, needsAction, standingOf } from '@/core/rules/platform/alerts'
import { latestBlueprintVersions } from '@/core/rules/platform/blueprint-versions'
import {
  activeEmployees,
  canUpgradeToTarget,
  companySeatUsage,
  isStranded,
  pairedComputers,
} from '@/core/rules/platform/company-detail'
import type { App } from '../app'
import { walletOf } from '../billing/wallet'
import type { CompanyRecord } from '../company/records'
import { componentSummaries } from '../components/views'
import { staffOn, workplaceStatusOf } from '../computers/computers'
import { connectionNeedsAttention, toConnectionRow } from '../connections/directory'
import { toPlatformComputer } from '../fleet/computer-views'
import { toPlatformEmployee } from '../fleet/views'
import { companyAt, countIn, directoryOf, limitIn, matching, pageOf } from '../http/operator'
import { asOperator, type OpenCall } from '../http/route'
import { blueprintAccessOf } from '../templates/blueprints'
import { detailOf } from './company-detail'

const EXPIRING_WITHIN_DAYS = 60
const SUMMARY_PAGE_SIZE = 20

function toRow(app: App, company: CompanyRecord): CompanyDirectoryRow {
  const { id, name, slug, entitlement } = company
  const detail = detailOf(app, company)
  const { offline, ...standing } = standingOf(
    detail,
    walletOf(app, id),
    latestBlueprintVersions(blueprintAccessOf(app, id)),
  )
  const { used, exemptSteward } = companySeatUsage(detail)
  const total = pairedComputers(detail).length
  return {
    id,
    name,
    slug,
    ...standing,
    seatsTotal: entitlement?.seatsTotal ?? null,
    seatsPlatformModel: entitlement?.seatsPlatformModel ?? null,
    usedSeats: used,
    activeEmployees: activeEmployees(detail).length,
    exemptSteward,
    computers: { online: total - offline.length, total, offline },
  }
}

const rowsOf = (app: App) => app.db.companies.all().map((company) => toRow(app, company))
const namesOf = ({ id, name, slug }: { id: string; name: string; slug?: string }) => [name, slug, id]

const isExpiring = (row: CompanyDirectoryRow): row is CompanyDirectoryRow & { periodEnd: string } =>
  row.status === 'active' && row.periodEnd !== null && row.periodEnd <= beijingDate(EXPIRING_WITHIN_DAYS)

function summary(call: OpenCall): DirectorySummary {
  const rows = rowsOf(call)
  const alerts = rows.flatMap((row) => companyAlerts(row, beijingDate())).sort(bySeverity)
  const section = <Row>(name: string, all: Row[]) => pageOf(all, countIn(call, `${name}Offset`, 0), SUMMARY_PAGE_SIZE)
  const signed = rows.filter(({ status }) => status === 'active')
  const lowWallets = rows.filter(({ wallet }) => wallet?.enforced && wallet.status !== 'ok')
  return {
    urgent: section('urgent', alerts.filter(needsAction)),
    later: section(
      'later',
      alerts.filter((alert) => !needsAction(alert)),
    ),
    expiring: section(
      'expiring',
      rows.filter(isExpiring).sort((a, b) => a.periodEnd.localeCompare(b.periodEnd)),
    ),
    componentAlerts: componentSummaries(call).filter(({ attention }) => attention > 0),
    kpis: {
      activeEmployees: sumOf(rows, (row) => row.activeEmployees),
      seats: sumOf(signed, (row) => row.seatsTotal),
      signed: signed.length,
      computers: sumOf(rows, (row) => row.computers.total),
      online: sumOf(rows, (row) => row.computers.online),
      lowWallets: lowWallets.length,
      lowWalletNames: lowWallets.map(({ name }) => name),
      red: alerts.filter(({ severity }) => severity === 'red').length,
    },
  }
}

const ofCompany = ({ db }: App, companyId: string) => ({
  companyId,
  companyName: db.companies.get(companyId)?.name ?? companyId,
})

function employeeRowsOf(app: App, companyId: string): EmployeeDirectoryRow[] {
  const latest = latestBlueprintVersions(blueprintAccessOf(app, companyId))
  return app.db.employees.by('company', companyId).map((employee) => {
    const computer = app.db.computers.get(employee.config.computerId)
    return {
      ...toPlatformEmployee(app, employee),
      ...ofCompany(app, companyId),
      targetVersion: latest.get(employee.blueprint?.id ?? ''),
      computerName: computer && (computer.name || computer.id),
      computerStatus: workplaceStatusOf(app, computer?.id),
    }
  })
}

const allEmployeeRows = (app: App) => app.db.companies.all().flatMap(({ id }) => employeeRowsOf(app, id))

export const directoryRoutes = [
  asOperator('GET /admin/kovra/directory/summary', summary),

  asOperator(
    'GET /admin/kovra/directory/companies',
    (call): DirectoryPage<CompanyDirectoryRow> =>
      directoryOf(call, rowsOf(call), namesOf, {
        attention: (row) => companyAlerts(row, beijingDate()).some(needsAction),
        expiring: isExpiring,
        unsigned: ({ status }) => status === null,
      }),
  ),

  asOperator('GET /admin/kovra/overview/employees', (call): { employees: EmployeeDirectoryRow[] } => ({
    employees: allEmployeeRows(call),
  })),

  asOperator('GET /admin/kovra/directory/employees', (call): DirectoryPage<EmployeeDirectoryRow> => {
    return directoryOf(
      call,
      allEmployeeRows(call),
      (row) => [...namesOf(row), row.companyName, row.blueprintName, row.blueprintId, row.computerName],
      {
        active: ({ departedAt }) => !departedAt,
        behind: canUpgradeToTarget,
        stranded: isStranded,
        departed: ({ departedAt }) => Boolean(departedAt),
      },
    )
  }),

  asOperator('GET /admin/kovra/directory/computers', (call): DirectoryPage<ComputerDirectoryRow> => {
    const rows = call.db.computers.all().map((each) => ({
      ...toPlatformComputer(call, each),
      ...ofCompany(call, each.companyId),
      employees: staffOn(call, each).length,
    }))
    return directoryOf(call, rows, ({ name, id, companyName }) => [name, id, companyName], {
      active: ({ revokedAt }) => !revokedAt,
      online: ({ status }) => status !== 'offline',
      offline: ({ status, revokedAt }) => status === 'offline' && !revokedAt,
      busy: ({ employees }) => employees > 0,
      revoked: ({ revokedAt }) => Boolean(revokedAt),
    })
  }),

  asOperator('GET /admin/kovra/directory/connections', (call): DirectoryPage<ConnectionDirectoryRow> => {
    const rows = call.db.connections
      .all()
      .map((each) => ({ ...toConnectionRow(call, each), ...ofCompany(call, each.companyId) }))
    return directoryOf(call, rows, ({ name, id, type, companyName }) => [name, id, type, companyName], {
      attention: connectionNeedsAttention,
      disabled: ({ status }) => status === 'disabled',
    })
  }),

  asOperator('GET /admin/kovra/companies', (call): CompanyList => {
    const all = matching(call.db.companies.all(), call.query('search'), namesOf)
    const page = all.slice(countIn(call, 'offset', 0)).slice(0, limitIn(call, 25))
    return {
      companies: page.map(({ id, name, slug, entitlement }) => ({
        id,
        name,
        slug,
        periodStart: entitlement?.periodStart,
      })),
      total: all.length,
    }
  }),

  asOperator('GET /admin/kovra/companies/:companyId', (call) => detailOf(call, companyAt(call))),
]
