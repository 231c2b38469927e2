// Hashes the blobs that it is sent, in order and a slice at a time. `null` asks for the result.
import { sha256 } from '@noble/hashes/sha2.js'

const SLICE_BYTES = 2 * 1024 * 1024

const hash = sha256.create()
let done: Promise<void> = Promise.resolve()

async function take(blob: Blob): Promise<void> {
  const read = (at: number) => blob.slice(at, at + SLICE_BYTES).arrayBuffer()
  let next = read(0)
  for (let at = 0; at < blob.size; at += SLICE_BYTES) {
    const slice = await next
    next = read(at + SLICE_BYTES)
    hash.update(new Uint8Array(slice))
  }
}

self.onmessage = ({ data }: MessageEvent<Blob | null>) => {
  if (data) done = done.then(() => take(data))
  else
    done.then(
      () => self.postMessage(hash.digest()),
      (error) => self.postMessage(String(error)),
    )
}
