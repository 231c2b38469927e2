import type { Entry, Journal } from './journal'
import type { ChangeListener, Row } from './table'
import type { Tables } from './tables'

interface StoredTable {
  onChange: ChangeListener
  all(): Row[]
  restore(id: string, record: Row | null): void
}

interface OpenWrite {
  entries: Entry[]
  undos: (() => void)[]
  effects: (() => void)[]
}

export type NoPromise<Result> = Result extends PromiseLike<unknown> ? never : Result

/** An async change would be saved up to its first `await`, and whatever it throws would go unheard. */
function finished<Result>(result: Result): Result {
  if (!(result instanceof Promise)) return result
  result.catch(() => {})
  throw new Error('A write cannot wait: await first, then write')
}

/** Keeps tables in a journal. Their records change only inside `write`. */
export class Store {
  private open: OpenWrite | undefined
  private readonly watchers: { tables: string[]; effect(): void }[] = []

  constructor(
    private readonly tables: Record<string, StoredTable>,
    private readonly journal: Journal,
  ) {}

  /** Loads what was saved, lets `prepare` add to it, and saves the whole in one step. */
  start(prepare: () => void): void {
    for (const [name, id, record] of this.journal.read(Object.keys(this.tables))) this.tables[name]?.restore(id, record)
    const tables = Object.entries(this.tables)
    const changed: Entry[] = []
    for (const [name, table] of tables) table.onChange = (id, record) => changed.push([name, id, record])
    prepare()
    const alive = tables.flatMap(([name, table]) => table.all().map((row): Entry => [name, row.id, row]))
    this.journal.start(alive, changed)
    for (const [name, table] of tables) {
      table.onChange = (id, record, undo) => {
        if (!this.open) throw new Error(`${name} was changed outside a write`)
        this.open.entries.push([name, id, record])
        this.open.undos.push(undo)
      }
    }
  }

  /** All or nothing: when `change` throws or saving fails, no record has changed and nobody hears of it. */
  write<Result>(change: () => NoPromise<Result>): Result {
    if (this.open) return finished(change())
    const write: OpenWrite = { entries: [], undos: [], effects: [] }
    let result: Result
    this.open = write
    try {
      result = finished(change())
      if (write.entries.length > 0) this.journal.append(write.entries)
    } catch (error) {
      for (const undo of write.undos.toReversed()) undo()
      throw error
    } finally {
      this.open = undefined
    }
    const changed = new Set(write.entries.map(([name]) => name))
    for (const { tables, effect } of this.watchers) if (tables.some((name) => changed.has(name))) effect()
    for (const effect of write.effects) effect()
    return result
  }

  /** Runs after each write that has changed one of these tables, before anybody hears of it. */
  watch(tables: (keyof Tables)[], effect: () => void): void {
    this.watchers.push({ tables, effect })
  }

  /** Within a write: tries a change and takes it back, so that all that is left of it is what it throws. */
  rehearse(change: () => void): void {
    if (!this.open) throw new Error('A rehearsal is part of a write')
    const running = this.open
    const trial: OpenWrite = { entries: [], undos: [], effects: [] }
    this.open = trial
    try {
      change()
    } finally {
      for (const undo of trial.undos.toReversed()) undo()
      this.open = running
    }
  }

  /** Holds back whatever leaves the store (events, mail, timers) until the running write is saved. */
  afterSave(effect: () => void): void {
    if (this.open) this.open.effects.push(effect)
    else effect()
  }

  /** Takes back what the running write does outside the store, should it fail. */
  ifUndone(effect: () => void): void {
    this.open?.undos.push(effect)
  }

  close(): void {
    this.journal.close()
  }
}
