import { clamp } from '@/core/rules/values'

export const FRAME_MS = 100

export function floatToPcm16(sample: number): number {
  const limited = clamp(sample || 0, -1, 1)
  return Math.round(limited * (limited < 0 ? 32768 : 32767))
}

/** Little-endian on the wire; an odd last byte is ignored. */
export function bytesToPcm16(bytes: Uint8Array): Int16Array {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  return new Int16Array(bytes.length >> 1).map((_, index) => view.getInt16(index * 2, true))
}

export function pcm16ToBytes(samples: Int16Array): Uint8Array {
  const view = new DataView(new ArrayBuffer(samples.length * 2))
  for (let index = 0; index < samples.length; index++) view.setInt16(index * 2, samples[index] ?? 0, true)
  return new Uint8Array(view.buffer)
}

export const pcm16ToFloats = (bytes: Uint8Array) =>
  new Float32Array(bytesToPcm16(bytes)).map((sample) => sample / (sample < 0 ? 32768 : 32767))

export const samplesForMs = (rateHz: number, milliseconds = FRAME_MS) =>
  Math.max(1, Math.round((rateHz * milliseconds) / 1000))

/** Its state carries over between blocks: resampling each on its own would drift, and click at every seam. */
export class AudioResampler {
  private readonly ratio: number
  private taken = 0
  private bucket = 0
  private sum = 0
  private count = 0
  private nextPosition = 0
  private previous = 0

  constructor(sourceRateHz: number, targetRateHz: number) {
    if (!(sourceRateHz > 0 && targetRateHz > 0)) throw new Error('sample rates must be positive')
    this.ratio = sourceRateHz / targetRateHz
  }

  push(samples: Float32Array): Float32Array {
    if (this.ratio === 1) return samples.slice()
    const output: number[] = []
    for (const sample of samples) {
      if (this.ratio > 1) this.average(sample, output)
      else this.interpolate(sample, output)
      this.taken++
    }
    return Float32Array.from(output)
  }

  private average(sample: number, output: number[]): void {
    const bucket = Math.floor(this.taken / this.ratio)
    if (bucket !== this.bucket) {
      output.push(this.sum / this.count)
      this.bucket = bucket
      this.sum = this.count = 0
    }
    this.sum += sample
    this.count++
  }

  private interpolate(sample: number, output: number[]): void {
    for (; this.nextPosition <= this.taken; this.nextPosition += this.ratio)
      output.push(this.previous + (sample - this.previous) * (this.nextPosition - this.taken + 1))
    this.previous = sample
  }
}

/** Cuts a stream into frames of one length. While muted they keep coming, as silence. */
export class PcmChunker {
  muted = false
  private frame: Int16Array
  private fill = 0

  constructor(
    frameSamples: number,
    private readonly onFrame: (frame: Int16Array) => void,
  ) {
    if (!(frameSamples > 0)) throw new Error('frame size must be positive')
    this.frame = new Int16Array(frameSamples)
  }

  push(samples: Float32Array): void {
    for (const sample of samples) {
      this.frame[this.fill++] = this.muted ? 0 : floatToPcm16(sample)
      if (this.fill < this.frame.length) continue
      const full = this.frame
      this.frame = new Int16Array(full.length)
      this.fill = 0
      this.onFrame(full)
    }
  }
}
