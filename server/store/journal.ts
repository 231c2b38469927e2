import * as fs from 'node:fs'
import { crc32 } from 'node:zlib'
import { nestsDeeperThan } from './depth'
import type { Row } from './table'

/** A record as it is now; null when it was removed. */
export type Entry = [table: string, id: string, record: Row | null]

const MAX_DEPTH = 256
const NEWLINE = 10

const withChecksum = (json: string) => `${json} ${crc32(json).toString(16).padStart(8, '0')}`
const toLine = (entries: Entry[]) => `${withChecksum(JSON.stringify(entries))}\n`

/** A changed letter leaves valid JSON, but a record that no longer fits its type. Older lines have no checksum. */
function jsonIn(line: string): string {
  const json = line.endsWith(']') ? line : line.slice(0, line.lastIndexOf(' '))
  if (json !== line && withChecksum(json) !== line) throw new Error('The line was changed')
  return json
}

function isEntry(value: unknown): value is Entry {
  if (!Array.isArray(value)) return false
  const [table, id, record] = value
  return typeof table === 'string' && typeof id === 'string' && (record === null || record?.id === id)
}

/** Cut as bytes, because the file may be longer than a string can be. */
function* linesOf(bytes: Buffer): Generator<string> {
  for (let start = 0, end = 0; start < bytes.length; start = end + 1) {
    end = bytes.indexOf(NEWLINE, start)
    if (end < 0) end = bytes.length
    if (end > start) yield bytes.toString('utf8', start, end)
  }
}

function parseLine(line: string, tables: string[]): Entry[] | undefined {
  try {
    const entries: unknown = JSON.parse(jsonIn(line))
    if (!Array.isArray(entries) || nestsDeeperThan(MAX_DEPTH, entries)) return undefined
    return entries.every((entry) => isEntry(entry) && tables.includes(entry[0])) ? entries : undefined
  } catch {
    return undefined
  }
}

/**
 * One file, one line a write. A write appends its line, so its cost doesn't grow with the data, and a kill can only
 * tear the last line, which nobody was told is saved.
 */
export class Journal {
  private descriptor: number | undefined
  private isDamaged = false
  /** What the next write brings along. */
  private overdue = ''

  constructor(
    private readonly path: string,
    private readonly log: (line: string) => void,
  ) {}

  /** Everything that can be read. */
  read(tables: string[]): Entry[] {
    if (!fs.existsSync(this.path)) return []
    let lines: (Entry[] | undefined)[]
    try {
      lines = Array.from(linesOf(fs.readFileSync(this.path)), (line) => parseLine(line, tables))
    } catch {
      const aside = this.newAside()
      fs.renameSync(this.path, aside)
      this.log(`${this.path} could not be read and was set aside as ${aside}`)
      return []
    }
    const damaged = lines.filter((line) => !line).length
    this.isDamaged = damaged > 0
    if (this.isDamaged) this.log(`${damaged} of ${lines.length} lines of ${this.path} are damaged and were left out`)
    return lines.flatMap((line) => line ?? [])
  }

  /**
   * Starts the file anew from what is `alive`, one record a line, so that later damage costs as little as it can. A
   * damaged file is first copied aside as it is. On a full disk the old file goes on, and what has `changed` since waits
   * for the first write that finds room.
   */
  start(alive: Entry[], changed: Entry[]): void {
    const [draft, aside] = [`${this.path}.new`, this.newAside()]
    try {
      const lines = alive.map((entry) => Buffer.from(toLine([entry])))
      fs.writeFileSync(draft, Buffer.concat(lines), { mode: 0o600, flush: true })
      if (this.isDamaged) fs.copyFileSync(this.path, aside)
      fs.renameSync(draft, this.path)
      if (this.isDamaged) this.log(`The damaged file was set aside as ${aside}`)
    } catch (error) {
      for (const copy of [draft, aside]) fs.rmSync(copy, { force: true })
      this.log(`${this.path} could not be compacted and goes on as it is: ${error}`)
      // It begins by ending a torn line.
      this.overdue = `\n${changed.length > 0 ? toLine(changed) : ''}`
    }
    this.descriptor = fs.openSync(this.path, 'a', 0o600)
  }

  append(entries: Entry[]): void {
    if (this.descriptor === undefined) throw new Error('The journal is closed')
    if (nestsDeeperThan(MAX_DEPTH, entries)) throw new Error('A record is nested too deep to be read again')
    const { size, nlink } = fs.fstatSync(this.descriptor)
    // Writing on would be acknowledged and lost: the file that we hold has no name any more.
    if (nlink === 0) throw new Error(`${this.path} was removed, or another server has taken it over`)
    try {
      fs.appendFileSync(this.descriptor, this.overdue + toLine(entries))
      this.overdue = ''
    } catch (error) {
      // Half a line, as a full disk leaves it, would take the next write down with it.
      fs.ftruncateSync(this.descriptor, size)
      throw error
    }
  }

  close(): void {
    if (this.descriptor === undefined) return
    fs.fsyncSync(this.descriptor)
    fs.closeSync(this.descriptor)
    this.descriptor = undefined
  }

  private newAside = () => `${this.path}.damaged-${Date.now()}`
}
