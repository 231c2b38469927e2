import { MIB } from '@/core/format/bytes'
import { translate } from '@/core/i18n'
import type { Bytes } from '@/core/rules/bytes'
import { Sha256 } from './sha256'

/** Blobs live outside the script's heap, but each costs a call to the browser's process. */
const BLOB_BYTES = 4 * MIB

/** A file that arrives in pieces. It is hashed while it arrives, and handed out only if it is what was sent. */
export class Download {
  sizeBytes = 0
  private readonly blobs: Blob[] = []
  private readonly hash = new Sha256()
  private loose: Bytes[] = []
  private looseBytes = 0

  constructor(private readonly onProgress?: (receivedBytes: number) => void) {}

  append(piece: Bytes): void {
    this.loose.push(piece)
    this.looseBytes += piece.length
    this.sizeBytes += piece.length
    if (this.looseBytes < BLOB_BYTES) return
    this.settle()
    this.onProgress?.(this.sizeBytes)
  }

  /** What the sender doesn't say is not compared. */
  async finish({ sizeBytes, sha256 }: { sizeBytes?: unknown; sha256?: unknown }): Promise<Blob> {
    this.settle()
    try {
      if (typeof sizeBytes === 'number' && sizeBytes !== this.sizeBytes) throw incomplete()
      if (typeof sha256 === 'string' && sha256.toLowerCase() !== (await this.hash.hex()))
        throw new Error(translate('files.hashDiffers'))
      return new Blob(this.blobs)
    } finally {
      this.cancel()
    }
  }

  cancel(): void {
    this.hash.cancel()
  }

  private settle(): void {
    const blob = new Blob(this.loose)
    this.blobs.push(blob)
    this.hash.update(blob)
    this.loose = []
    this.looseBytes = 0
  }
}

export const incomplete = () => new Error(translate('files.incomplete'))
