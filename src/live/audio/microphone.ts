import { isOneOf } from '@/core/rules/values'
import { errorName, tolerate } from '../failures'
import processorUrl from './capture.worklet.ts?worker&url'
import { AudioResampler, PcmChunker, samplesForMs } from './pcm'

export interface MicCapture {
  setMuted(muted: boolean): void
  /** Also ends the stream's tracks. */
  stop(): void
}

export function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

/** Outside a secure context there is no `mediaDevices` at all. */
export const hasUserMedia = () => typeof navigator.mediaDevices?.getUserMedia === 'function'

export const isRefusal = (error: unknown) =>
  isOneOf(['NotAllowedError', 'SecurityError', 'PermissionDeniedError'], errorName(error))

export const classifyMicError = (error: unknown) => (isRefusal(error) ? 'mic_denied' : 'mic_unavailable')

export async function openMicrophone(): Promise<MediaStream> {
  if (!hasUserMedia()) throw new DOMException('There is no microphone', 'NotFoundError')
  const audio = { echoCancellation: true, noiseSuppression: true, autoGainControl: true, channelCount: 1 }
  return navigator.mediaDevices.getUserMedia({ audio, video: false })
}

export const queryMicPermission = async () =>
  (await tolerate(() => navigator.permissions.query({ name: 'microphone' })))?.state ?? 'unknown'

const withProcessor = new WeakSet<AudioContext>()

interface CaptureOptions {
  context: AudioContext
  stream: MediaStream
  sampleRateHz: number
  onFrame(frame: Int16Array): void
}

export async function startMicCapture({ context, stream, sampleRateHz, onFrame }: CaptureOptions): Promise<MicCapture> {
  if (!context.audioWorklet) throw new DOMException('There are no audio worklets', 'NotSupportedError')
  if (!withProcessor.has(context)) await context.audioWorklet.addModule(processorUrl)
  withProcessor.add(context)

  const source = context.createMediaStreamSource(stream)
  const processor = new AudioWorkletNode(context, 'kovra-live-capture', {
    channelCount: 1,
    channelCountMode: 'explicit',
  })
  // A node that leads nowhere is never run, so it leads to the output in silence.
  const silence = context.createGain()
  silence.gain.value = 0
  const resampler = new AudioResampler(context.sampleRate, sampleRateHz)
  const chunker = new PcmChunker(samplesForMs(sampleRateHz), onFrame)
  processor.port.onmessage = ({ data }) => data instanceof Float32Array && chunker.push(resampler.push(data))
  source.connect(processor).connect(silence).connect(context.destination)

  return {
    setMuted(muted) {
      chunker.muted = muted
    },
    stop() {
      processor.port.onmessage = null
      for (const node of [source, processor, silence]) void tolerate(() => node.disconnect())
      stopTracks(stream)
    },
  }
}
