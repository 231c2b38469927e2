export interface Row {
  id: string
}

/** Names the group that a record belongs to, or none. A record never changes its groups. */
type Grouping<Record> = (record: Record) => string | undefined

export type ChangeListener = (id: string, record: Row | null, undo: () => void) => void

/** Records by id and by group, in the order in which they came. Records are replaced, never changed in place. */
export class Table<Record extends Row, Group extends string = never> {
  private readonly records = new Map<string, Record>()
  private readonly groups = new Map<string, Record[]>()
  private defaults?: Partial<Record>
  onChange: ChangeListener = () => {}

  constructor(private readonly groupings?: { [Name in Group]: Grouping<Record> }) {}

  /** For the rows that were stored before these fields were added. */
  withDefaults(defaults: Partial<Record>): this {
    this.defaults = defaults
    return this
  }

  get(id: string | null | undefined): Readonly<Record> | undefined {
    return id ? this.records.get(id) : undefined
  }

  all(): Readonly<Record>[] {
    return [...this.records.values()]
  }

  by(group: Group, key: string): readonly Readonly<Record>[] {
    return this.groups.get(`${group}/${key}`) ?? []
  }

  put(record: Record): Record {
    this.change(record.id, record)
    return record
  }

  update(record: Row, patch: Partial<Record>): Record {
    const current = this.records.get(record.id)
    if (!current) throw new Error(`There is no record ${record.id}`)
    return this.put({ ...current, ...patch })
  }

  /** Last first, so that undoing it restores their order. */
  remove(records: Row | readonly Row[]): void {
    for (const { id } of [records].flat().reverse()) if (this.records.has(id)) this.change(id, null)
  }

  /** Takes a record as the journal holds it, without saving it again. */
  restore(id: string, record: Row | null): void {
    this.set(id, record && ({ ...this.defaults, ...record } as Record))
  }

  private change(id: string, record: Record | null): void {
    const before = this.records.get(id) ?? null
    this.onChange(id, record, () => this.set(id, before))
    this.set(id, record)
  }

  private set(id: string, record: Record | null): void {
    const before = this.records.get(id)
    for (const group of this.groupsOf(record ?? before)) {
      const place = before ? group.lastIndexOf(before) : -1
      group.splice(place < 0 ? group.length : place, 1, ...(record ? [record] : []))
    }
    if (record) this.records.set(id, record)
    else this.records.delete(id)
  }

  private groupsOf(record: Record | undefined): Record[][] {
    if (!record) return []
    return Object.entries<Grouping<Record>>(this.groupings ?? {}).flatMap(([name, keyOf]) => {
      const key = keyOf(record)
      if (key === undefined) return []
      const group = this.groups.get(`${name}/${key}`) ?? []
      this.groups.set(`${name}/${key}`, group)
      return [group]
    })
  }
}
