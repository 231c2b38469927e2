import { Refusal } from './refusal'

/** Room for the largest upload as base64. */
const MAX_BYTES = 36 * 2 ** 20

export async function readBytes({ body }: Request): Promise<Buffer> {
  const reader = body?.getReader()
  const chunks: Uint8Array[] = []
  let size = 0
  for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
    size += part.value.length
    if (size > MAX_BYTES) throw new Refusal(413, 'The request is too large')
    chunks.push(part.value)
  }
  return Buffer.concat(chunks)
}
