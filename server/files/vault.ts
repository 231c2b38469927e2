import { createHmac, timingSafeEqual } from 'node:crypto'
import * as fs from 'node:fs'
import { join } from 'node:path'
import { keyFile } from '../store/key-file'
import { DAY, HOUR } from '../time'
import type { FileRecord } from './records'
import { samples } from './samples/samples'

/** The bytes of files, and addresses for them that work without headers. */
export class Vault {
  private readonly directory: string
  private readonly key: Buffer

  constructor(dataDir: string, log: (line: string) => void) {
    this.directory = join(dataDir, 'uploads')
    fs.mkdirSync(this.directory, { recursive: true })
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

  save(file: FileRecord, bytes: Buffer): void {
    fs.writeFileSync(join(this.directory, file.id), bytes)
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
