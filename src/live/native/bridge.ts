// A call's audio in the phone app's own engine: its life, its microphone and its route.
import type { CallNotice, LiveCallEvents, NativeAudioStatus } from '@/core/device/call-plugin'
import { fromBase64 } from '@/core/rules/bytes'
import { isString, numberOrNull, oneOf } from '@/core/rules/values'
import { createSignal } from '@/core/signal'
import type { MicCapture } from '../audio/microphone'
import { bytesToPcm16, FRAME_MS } from '../audio/pcm'
import { tolerate } from '../failures'
import { ECHO_GATE_AFTER_AEC_PARAMS, EchoGate, type EchoGateParams } from './echo-gate'
import { Subscriptions } from './plugin'
import { NativePlayback, NativeSpeaker, NativeTones, type SpeakerConfig } from './speaker'

const AUDIO_ROUTES = ['speaker', 'earpiece', 'headset', 'bluetooth', 'other'] as const
type AudioRoute = (typeof AUDIO_ROUTES)[number]

const asAudioRoute = (value: unknown) => oneOf(AUDIO_ROUTES, value, null)
export const isHeadsetRoute = (route: AudioRoute | null): route is 'headset' | 'bluetooth' =>
  route === 'headset' || route === 'bluetooth'
const asPermissionState = (value: unknown) => oneOf(['granted', 'denied'] as const, value, 'prompt')

interface AudioRouteSnapshot {
  status: 'off' | 'on'
  preferred: 'speaker' | 'earpiece'
  output: AudioRoute | null
  switching: boolean
}

interface BridgeConfig extends SpeakerConfig {
  inputRateHz: number
  softwareAec: boolean
  echoGate: EchoGateParams | null
}

export class NativeAudioBridge {
  readonly playback: NativePlayback
  readonly tones: NativeTones
  /** These two let the watchdog see the engine as an audio graph and a microphone track. */
  readonly context = Object.assign(new EventTarget(), { state: 'running', resume: () => this.resumeEngine() })
  readonly track = Object.assign(new EventTarget(), { readyState: 'live', muted: false })
  status: NativeAudioStatus = {}
  onState: (event: LiveCallEvents['audioState']) => void = () => {}

  private readonly speaker: NativeSpeaker
  private readonly subscriptions: Subscriptions
  private readonly routeChanges = createSignal<void>('live')
  private readonly counts = { interruptions: 0, routeChanges: 0 }
  private route: AudioRouteSnapshot = { status: 'off', preferred: 'speaker', output: null, switching: false }
  private listening: Promise<unknown> | undefined
  private frameSink: ((frame: Int16Array) => void) | null = null
  private muted = false
  private closed = false

  readonly subscribe = this.routeChanges.on
  readonly getSnapshot = () => this.route

  constructor(private readonly config: BridgeConfig) {
    this.speaker = new NativeSpeaker(config)
    this.playback = new NativePlayback(this.speaker)
    this.tones = new NativeTones(this.speaker)
    this.subscriptions = new Subscriptions(config.plugin)
  }

  get stats() {
    const { gate, guarded } = this.speaker
    return { ...this.counts, gated: gate?.stats.gated ?? 0, gateOpens: gate?.stats.opens ?? 0, guarded }
  }

  async permission() {
    return asPermissionState((await this.config.plugin.audioPermission()).state)
  }

  async requestPermission() {
    return asPermissionState((await this.config.plugin.audioRequestPermission()).state)
  }

  openSettings(): void {
    void tolerate(() => this.config.plugin.audioOpenSettings(), '[live] settings not opened')
  }

  async start(notice?: CallNotice): Promise<void> {
    const { plugin, inputRateHz, outputRateHz, softwareAec, echoGate, firstGuardMs } = this.config
    if (!this.closed) await this.listen()
    if (this.closed) throw new Error('closed')
    const status = await plugin.audioStart({
      inputRateHz,
      outputRateHz,
      frameMs: FRAME_MS,
      route: this.route.preferred,
      ...notice,
      ...(!softwareAec && { softwareAec: false }),
      ...(echoGate && { echoGate, echoGateAfterAec: ECHO_GATE_AFTER_AEC_PARAMS }),
      ...(firstGuardMs !== 0 && { firstGuardMs }),
    })
    if (this.closed) {
      void tolerate(() => plugin.audioStop())
      throw new Error('closed')
    }
    this.status = status ?? {}
    this.speaker.running = true
    const params = this.status.softAec === 'aec3' ? ECHO_GATE_AFTER_AEC_PARAMS : echoGate
    this.speaker.gate = echoGate && params && new EchoGate(outputRateHz, params)
    this.context.state = 'running'
    this.setRouteSnap({ status: 'on', output: asAudioRoute(this.status.output) })
  }

  close(): void {
    if (this.closed) return
    const [wasRunning, toneMs] = [this.speaker.running, this.tones.hungUp()]
    this.closed = true
    this.speaker.running = false
    this.setRouteSnap({ status: 'off' })
    const tearDown = () => {
      this.subscriptions.removeAll()
      if (wasRunning) void tolerate(() => this.config.plugin.audioStop(), '[live] native audio did not stop')
      this.setEngine('closed')
    }
    if (toneMs) setTimeout(tearDown, toneMs)
    else tearDown()
  }

  capture(onFrame: (frame: Int16Array) => void): MicCapture {
    this.frameSink = onFrame
    return {
      setMuted: (muted) => {
        this.muted = muted
        if (this.speaker.running) void tolerate(() => this.config.plugin.audioSetMuted?.({ muted }))
      },
      stop: () => {
        if (this.frameSink === onFrame) this.frameSink = null
      },
    }
  }

  async setRoute(route: AudioRouteSnapshot['preferred']): Promise<void> {
    const { status, switching, preferred, output } = this.route
    if (status !== 'on' || switching || isHeadsetRoute(output) || (route === preferred && route === output)) return
    this.setRouteSnap({ preferred: route, switching: true })
    const switchTo = async () => ({
      output: asAudioRoute((await this.config.plugin.audioSetRoute({ route }))?.output) ?? this.route.output,
    })
    const outcome = await tolerate(switchTo, '[live] the output was not switched')
    this.setRouteSnap({ switching: false, ...(outcome ?? { preferred }) })
  }

  async resumeEngine(): Promise<void> {
    const answer = this.speaker.running ? await tolerate(() => this.config.plugin.audioResume()) : null
    if (answer?.running !== true || this.closed) return
    this.setMic('live')
    this.setEngine('running')
  }

  private listen(): Promise<unknown> {
    this.listening ??= Promise.all([
      this.subscriptions.add('audioFrame', (event) => void tolerate(() => this.frame(event))),
      this.subscriptions.add('audioPlayed', ({ id }) => this.playback.played(id)),
      this.subscriptions.add('audioState', (event) => this.closed || this.state(event)),
    ])
    return this.listening
  }

  /** A frame is silenced, never dropped: the server counts on one every 100 ms. */
  private frame({ pcm, at }: LiveCallEvents['audioFrame']): void {
    if (this.closed || !this.frameSink || !isString(pcm)) return
    const samples = bytesToPcm16(fromBase64(pcm))
    if (this.speaker.mayEcho(samples, numberOrNull(at) ?? this.config.now()) || this.muted) samples.fill(0)
    this.frameSink(samples)
  }

  private state(event: LiveCallEvents['audioState']): void {
    const { kind, detail } = event
    const output = asAudioRoute(event.output)
    if (output && output !== this.route.output) this.setRouteSnap({ output })
    if (kind === 'interrupted') this.counts.interruptions++
    if (kind === 'route') this.counts.routeChanges++
    if (kind === 'restarted' || (kind === 'running' && detail === 'interruption-ended')) this.speaker.resetConvergence()
    if (kind === 'mic-lost') this.setMic('ended')
    if (kind === 'running' || kind === 'focus-gain') this.setMic('live')
    if (kind === 'running' || kind === 'focus-gain' || kind === 'restarted') this.setEngine('running')
    if (kind === 'interrupted' || kind === 'focus-loss') this.setEngine('interrupted')
    this.onState(event)
  }

  private setEngine(state: 'running' | 'interrupted' | 'closed'): void {
    if (state === this.context.state) return
    this.context.state = state
    this.context.dispatchEvent(new Event('statechange'))
  }

  private setMic(state: 'live' | 'ended'): void {
    if (state === this.track.readyState) return
    this.track.readyState = state
    this.track.dispatchEvent(new Event(state === 'live' ? 'unmute' : 'ended'))
  }

  private setRouteSnap(patch: Partial<AudioRouteSnapshot>): void {
    this.route = { ...this.route, ...patch }
    this.routeChanges.emit()
  }
}
