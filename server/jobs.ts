import type { Iso } from '@/core/api/common'
import type { App } from './app'
import { pairId } from './ids'
import { type Row, Table } from './store/table'
import type { RecordIn, Tables } from './store/tables'
import { fromNow, MINUTE } from './time'

/** One step of something that takes time. It is one write, and may ask for the next step. */
export interface Job<Subject = never> {
  /** Stored with each job that waits, so a new name drops those. */
  name: string
  table: keyof Tables
  run(app: App, subject: Subject): void
}

interface JobRecord extends Row {
  step: string
  subjectId: string
  dueAt: Iso
}

export const jobTables = () => ({ jobs: new Table<JobRecord>() })

/** `run` gets the record as it is by then, and isn't called for one that is gone. */
export const job = <Name extends keyof Tables>(
  name: string,
  table: Name,
  run: (app: App, subject: RecordIn<Name>) => void,
): Job<RecordIn<Name>> => ({ name, table, run })

/** Runs the step after `milliseconds` times the pace, also over a restart. Asking again moves the time. */
export function later<Subject extends Row>(
  app: App,
  step: Job<Subject>,
  subject: NoInfer<Subject>,
  milliseconds: number,
): void {
  if (!app.jobs.has(step.name)) throw new Error(`No feature lists ${step.name} among its jobs`)
  const dueAt = fromNow(milliseconds * app.settings.pace)
  const waiting = app.db.jobs.put({ id: pairId(step.name, subject.id), step: step.name, subjectId: subject.id, dueAt })
  app.store.afterSave(() => arm(app.system, waiting))
}

export function cancelJob({ db }: App, step: Job, subject: Row): void {
  db.jobs.remove({ id: pairId(step.name, subject.id) })
}

export function resumeJobs(app: App): void {
  for (const waiting of app.db.jobs.all()) arm(app, waiting)
}

function arm(app: App, waiting: JobRecord, milliseconds = Date.parse(waiting.dueAt) - Date.now()): void {
  app.timers.after(milliseconds, () => {
    if (app.db.jobs.get(waiting.id) !== waiting) return
    try {
      app.store.write(() => {
        app.db.jobs.remove(waiting)
        const step = app.jobs.get(waiting.step)
        const subject = step && app.db[step.table].get(waiting.subjectId)
        return subject && step.run(app, subject as never)
      })
    } catch (error) {
      // The write was undone, so the job is still owed.
      app.reportFault(error)
      arm(app, waiting, MINUTE)
    }
  })
}
