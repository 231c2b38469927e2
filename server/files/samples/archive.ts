import { crc32 } from 'node:zlib'

/** Little-endian fields, each given as its width in bytes and its value. */
function fields(...values: [width: number, value: number][]): Buffer {
  return Buffer.concat(
    values.map(([width, value]) => {
      const field = Buffer.alloc(width)
      field.writeUIntLE(value, 0, width)
      return field
    }),
  )
}

function zipOf(fileName: string, content: Buffer): Buffer {
  const name = Buffer.from(fileName)
  const about = fields(
    [2, 10],
    [4, 0],
    [4, 0x21_0000],
    [4, crc32(content)],
    [4, content.length],
    [4, content.length],
    [4, name.length],
  )
  const entry = Buffer.concat([fields([4, 0x04034b50]), about, name, content])
  const directory = Buffer.concat([fields([4, 0x02014b50], [2, 10]), about, Buffer.alloc(14), name])
  const end = fields([4, 0x06054b50], [4, 0], [2, 1], [2, 1], [4, directory.length], [4, entry.length], [2, 0])
  return Buffer.concat([entry, directory, end])
}

/** A real archive of 12 MB, made when it is asked for: a plain celadon ground, uncompressed. */
export function printMasterArchive(): Buffer {
  const pixels = Buffer.alloc(2048 * 2048 * 3, '9cc2ae', 'hex')
  return zipOf('celadon-ground.ppm', Buffer.concat([Buffer.from('P6 2048 2048 255\n'), pixels]))
}
