import type { ProgramRegistry } from '@/core/api/platform/computers'
import { reportedPrograms } from '@/core/rules/platform/delivery'
import type { App } from '../app'
import { PROGRAMS } from '../components/registry'
import { lastSeenOf } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import { DAY, fromNow } from '../time'

/** The ids of what a computer last reported, its components among them. Nothing when it sent no list. */
export function programsOn({ db }: App, { id, engines }: ComputerRecord): string[] | undefined {
  const installed = db.installations.by('computer', id).filter(({ installedVersion }) => installedVersion)
  return reportedPrograms(engines)?.concat(installed.map(({ component }) => component))
}

export function programRegistry(app: App): ProgramRegistry {
  const computers = app.db.computers.all().filter(({ revokedAt }) => !revokedAt)
  const reporting = computers.filter((computer) => programsOn(app, computer))
  const counts = { total: computers.length, reporting: reporting.length }
  return {
    programs: PROGRAMS.map((program) => ({
      ...program,
      templates: app.db.blueprints
        .all()
        .filter(({ programs }) => programs?.some(({ id }) => id === program.id))
        .map(({ blueprintId, name, version, status }) => ({ id: blueprintId, name, version, status })),
      computers: {
        ...counts,
        detected: reporting.filter((each) => programsOn(app, each)?.includes(program.id)).length,
      },
    })),
    coverage: { ...counts, reportedLast24Hours: reporting.filter((each) => lastSeenOf(each) > fromNow(-DAY)).length },
  }
}
