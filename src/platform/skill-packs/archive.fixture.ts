// Builds archives for tests, also such as no honest program would write.
import { deflateRawSync } from 'node:zlib'

export interface TestEntry {
  name: string | Buffer
  content?: string | Buffer
  method?: number
  flags?: number
  /** What the directory claims, in place of the truth. */
  size?: number
  packedSize?: number
}

export function archiveOf(entries: TestEntry[], commentLength = 0): Buffer<ArrayBuffer> {
  let [body, directory] = [Buffer.alloc(0), Buffer.alloc(0)]
  for (const { name, content = name, method = 8, flags = 0, size, packedSize } of entries) {
    const data = method === 8 ? deflateRawSync(content) : Buffer.from(content)
    const [local, record] = [Buffer.alloc(30), Buffer.alloc(46)]
    local.writeUInt32LE(0x04034b50)
    local.writeUInt16LE(Buffer.byteLength(name), 26)
    record.writeUInt32LE(0x02014b50)
    record.writeUInt16LE(flags, 8)
    record.writeUInt16LE(method, 10)
    record.writeUInt32LE(packedSize ?? data.length, 20)
    record.writeUInt32LE(size ?? Buffer.byteLength(content), 24)
    record.writeUInt16LE(Buffer.byteLength(name), 28)
    record.writeUInt32LE(body.length, 42)
    body = Buffer.concat([body, local, Buffer.from(name), data])
    directory = Buffer.concat([directory, record, Buffer.from(name)])
  }
  const end = Buffer.alloc(22 + commentLength)
  end.writeUInt32LE(0x06054b50)
  end.writeUInt16LE(entries.length, 10)
  end.writeUInt32LE(body.length, 16)
  return Buffer.concat([body, directory, end])
}
