import { createHmac, timingSafeEqual } from 'node:crypto'
import * as fs from 'node:fs'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { invalid } from '../http/refusal'
import { newId } from '../ids'
import { keyFile } from '../store/key-file'
import type { Store } from '../store/store'
import { DAY, HOUR } from '../time'
import type { FileRecord } from './records'
import { samples } from './samples/samples'

/** What a kill in mid-upload leaves is found by this ending. */
const ARRIVING = '.arriving'
const STREAMED_FROM_BYTES = 2 ** 20

async function* exactly(size: number, bytes: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array, void> {
  let missing = size
  for await (const part of bytes) {
    missing -= part.length
    if (missing < 0) break
    yield part
  }
  if (missing !== 0) throw invalid('This is not the file that was announced')
}

/** The bytes of files, and addresses for them that work without headers. */
export class Vault {
  private readonly directory: string
  private readonly key: Buffer

  constructor(
    dataDir: string,
    private readonly store: Store,
    log: (line: string) => void,
  ) {
    this.directory = join(dataDir, 'uploads')
    fs.mkdirSync(this.directory, { recursive: true })
    for (const name of fs.readdirSync(this.directory))
      if (name.endsWith(ARRIVING)) fs.rmSync(join(this.directory, name))
    this.key = keyFile(join(dataDir, 'signing.key'), log, 'file addresses that were handed out before have ended')
  }

  /** The same all day, so that browsers can keep the picture, and good for a week. */
  address(fileKey: string): string {
    return this.signedPath('GET', fileKey, (Math.floor(Date.now() / DAY) + 8) * DAY)
  }

  uploadAddress(fileKey: string): string {
    return this.signedPath('PUT', fileKey, Date.now() + HOUR)
  }

  allows(method: 'GET' | 'PUT', fileKey: string, query: Record<string, string>): boolean {
    const expected = Buffer.from(this.sign(method, fileKey, Number(query.until)))
    const given = Buffer.from(query.signature ?? '')
    return Number(query.until) > Date.now() && given.length === expected.length && timingSafeEqual(given, expected)
  }

  /** Part of a write. If that fails, for a full disk too, no bytes stay behind. */
  save(file: FileRecord, bytes: Buffer): void {
    this.store.ifUndone(() => this.erase(file))
    fs.writeFileSync(join(this.directory, file.id), bytes)
  }

  /** Streams in a file of the announced size, and keeps it if `accept` says so in the write that records it. */
  async receive(file: FileRecord, bytes: AsyncIterable<Uint8Array>, accept: () => boolean): Promise<void> {
    const draft = join(this.directory, newId('') + ARRIVING)
    try {
      await fs.promises.writeFile(draft, exactly(file.size, bytes))
      this.store.write(() => {
        if (!accept()) return
        this.store.ifUndone(() => this.erase(file))
        fs.renameSync(draft, join(this.directory, file.id))
      })
    } finally {
      fs.rmSync(draft, { force: true })
    }
  }

  /** For whoever downloads it: a video never stands in memory whole. Both ends of a part count. */
  async open(file: FileRecord) {
    if (file.sample || file.size < STREAMED_FROM_BYTES) {
      const bytes = await this.read(file)
      const part = (first: number, last: number) => new Uint8Array(bytes?.subarray(first, last + 1) ?? [])
      return bytes && { size: bytes.length, part }
    }
    const path = join(this.directory, file.id)
    const stats = await fs.promises.stat(path).catch(() => undefined)
    const part = (start: number, end: number) =>
      Readable.toWeb(fs.createReadStream(path, { start, end })) as ReadableStream
    return stats && { size: stats.size, part }
  }

  async read(file: FileRecord): Promise<Buffer | undefined> {
    if (file.sample) return samples[file.sample].bytes()
    return fs.promises.readFile(join(this.directory, file.id)).catch(() => undefined)
  }

  erase(file: FileRecord): void {
    fs.rmSync(join(this.directory, file.id), { force: true })
  }

  private signedPath(method: string, fileKey: string, until: number): string {
    return `/files/${fileKey}?until=${until}&signature=${this.sign(method, fileKey, until)}`
  }

  private sign(method: string, fileKey: string, until: number): string {
    return createHmac('sha256', this.key).update(`${method} ${fileKey} ${until}`).digest('hex').slice(0, 32)
  }
}
