// The phone apps' own plug-in for calls. PCM is little-endian 16-bit mono in base64.

export type CallNotice = { title: string; body: string }

export interface NativeAudioStatus {
  output?: string
  /** The echo cancellers in use. */
  aec?: string
  softAec?: string
}

export interface LiveCallEvents {
  audioFrame: { pcm?: string; at?: number }
  audioPlayed: { id: number }
  audioState: { kind: string; output?: string; detail?: string }
  wsEvent: { socket: number; kind: string; text?: string; code?: number; reason?: string }
  audioSession: { kind: string; detail?: string }
}

interface AudioStart extends Partial<CallNotice> {
  inputRateHz: number
  outputRateHz: number
  frameMs: number
  route: string
  softwareAec?: false
  echoGate?: object
  echoGateAfterAec?: object
  firstGuardMs?: number
}

/** An operation that the installed app lacks fails with the code "UNIMPLEMENTED". */
export interface LiveCallPlugin {
  addListener<Name extends keyof LiveCallEvents>(
    name: Name,
    listener: (event: LiveCallEvents[Name]) => void,
  ): Promise<{ remove(): unknown }>

  audioPermission(): Promise<{ state?: string }>
  audioRequestPermission(): Promise<{ state?: string }>
  audioOpenSettings(): Promise<void>
  audioStart(options: AudioStart): Promise<NativeAudioStatus>
  audioStop(): Promise<void>
  audioPlay(chunk: { id: number; utt: string; pcm: string }): Promise<void>
  audioFinishUtterance?(utterance: { utt: string }): Promise<void>
  audioStopUtterance(utterance: { utt: string }): Promise<{ playedMs?: number }>
  audioReset(): Promise<void>
  audioSetMuted?(state: { muted: boolean }): Promise<void>
  audioSetRoute(wish: { route: string }): Promise<{ output?: string }>
  audioResume(): Promise<{ running?: boolean }>
  audioTransportStats(): Promise<Partial<Record<'gated' | 'gateOpens' | 'guarded', number>>>

  wsOpen(request: { socket: number; url: string; origin?: string }): Promise<void>
  wsSend(frame: { text: string }): Promise<void>
  wsSendBinary(frame: { data: string }): Promise<void>
  wsClose(reason: { code?: number; reason?: string }): Promise<void>

  /** Keeps a call on the page's own audio alive in the background. */
  start(notice: CallNotice): Promise<void>
  stop(): Promise<void>
}
