import { MIB } from '@/core/format/bytes'
import { translate } from '@/core/i18n'
import { bytesToHex } from '@/core/rules/bytes'

/** The platform hashes only what is in memory whole. Up to here that is quicker than starting a worker. */
const AT_ONCE_BYTES = 8 * MIB

/** The SHA-256 of blobs that come one after another, never computed on the main thread. */
export class Sha256 {
  private readonly waiting: Blob[] = []
  private sizeBytes = 0
  private running: { worker: Worker; result: Promise<Uint8Array> } | undefined

  update(blob: Blob): this {
    this.waiting.push(blob)
    this.sizeBytes += blob.size
    // Over plain http the platform hashes nothing.
    if (this.sizeBytes > AT_ONCE_BYTES || !crypto.subtle) {
      this.running ??= startWorker()
      for (const each of this.waiting.splice(0)) this.running.worker.postMessage(each)
    }
    return this
  }

  async hex(): Promise<string> {
    if (!this.running) {
      const whole = await new Blob(this.waiting).arrayBuffer()
      return bytesToHex(new Uint8Array(await crypto.subtle.digest('SHA-256', whole)))
    }
    this.running.worker.postMessage(null)
    return bytesToHex(await this.running.result.finally(() => this.cancel()))
  }

  cancel(): void {
    this.running?.worker.terminate()
  }
}

function startWorker() {
  const worker = new Worker(new URL('./sha256.worker.ts', import.meta.url), { type: 'module' })
  const result = new Promise<Uint8Array>((resolve, reject) => {
    worker.onmessage = ({ data }) => (typeof data === 'string' ? reject(new Error(data)) : resolve(data))
    worker.onerror = () => reject(new Error(translate('files.hashFailed')))
  })
  // It may fail before anybody waits for it.
  result.catch(() => {})
  return { worker, result }
}

export const sha256Hex = (blob: Blob) => new Sha256().update(blob).hex()
