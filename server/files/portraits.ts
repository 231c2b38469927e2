import { invalid, Refusal } from '../http/refusal'
import type { PersonCall } from '../http/route'
import { newId } from '../ids'

const MAX_BYTES = 2 * 2 ** 20
const MIN_EDGE = 64

/** The shorter side of a JPEG, read from its frame header; none for anything else. */
function shorterEdge(bytes: Buffer): number | undefined {
  if (bytes[0] !== 0xff || bytes[1] !== 0xd8) return undefined
  for (let at = 2; at + 9 <= bytes.length && bytes[at] === 0xff; at += 2 + bytes.readUInt16BE(at + 2)) {
    const isFrameHeader = [0xc0, 0xc1, 0xc2].includes(bytes.readUInt8(at + 1))
    if (isFrameHeader) return Math.min(bytes.readUInt16BE(at + 5), bytes.readUInt16BE(at + 7))
  }
  return undefined
}

/** Stores the request's body as a picture of someone, and returns its key. */
export function storePortrait({ db, vault, bytes, user }: PersonCall, companyId: string | null): string {
  if (bytes.length > MAX_BYTES) throw new Refusal(413, 'The picture is too large', 'avatar_too_large')
  const edge = shorterEdge(bytes)
  if (edge === undefined) throw invalid('The picture is not a JPEG', 'avatar_format')
  if (edge < MIN_EDGE) throw invalid('The picture is too small', 'avatar_dimensions')
  const about = { name: 'portrait.jpg', mime: 'image/jpeg', size: bytes.length, stored: true }
  const file = db.files.put({ id: newId('f'), companyId, ownerId: user.id, ...about })
  vault.save(file, bytes)
  return file.id
}
