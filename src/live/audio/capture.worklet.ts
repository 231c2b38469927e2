// Runs on the audio thread, and hands the microphone to the page in blocks, without copying them.
declare const sampleRate: number
declare const AudioWorkletProcessor: new () => { port: MessagePort }
declare function registerProcessor(name: string, processor: unknown): void

const BLOCK_MS = 20
const BLOCK_SAMPLES = Math.max(128, Math.round((sampleRate * BLOCK_MS) / 1000))

class KovraLiveCapture extends AudioWorkletProcessor {
  private block = new Float32Array(BLOCK_SAMPLES)
  private fill = 0

  process(inputs: Float32Array[][]): boolean {
    const channel = inputs[0]?.[0]
    for (let index = 0; channel && index < channel.length; index++) {
      this.block[this.fill++] = channel[index] ?? 0
      if (this.fill < BLOCK_SAMPLES) continue
      this.port.postMessage(this.block, [this.block.buffer])
      this.block = new Float32Array(BLOCK_SAMPLES)
      this.fill = 0
    }
    return true
  }
}

registerProcessor('kovra-live-capture', KovraLiveCapture)

export {}
