import { Refusal } from './refusal'

/** Room for the largest upload as base64. */
const MAX_BYTES = 36 * 2 ** 20

/** As they come, so that a long recording never stands in memory whole. */
export async function* bytesOf({ body }: Request): AsyncGenerator<Uint8Array, void> {
  const reader = body?.getReader()
  for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) yield part.value
}

export async function readBytes(
  request: Request,
  maxBytes = MAX_BYTES,
  refusal = 'The request is too large',
): Promise<Buffer> {
  const parts: Uint8Array[] = []
  let size = 0
  for await (const part of bytesOf(request)) {
    size += part.length
    if (size > maxBytes) throw new Refusal(413, refusal)
    parts.push(part)
  }
  return Buffer.concat(parts)
}
