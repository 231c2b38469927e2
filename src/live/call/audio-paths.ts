// How a call's sound is wired: on the page's own audio graph, or in the phone app's engine.
import type { ClientState } from '@/core/api/live/call-wire'
import type { LiveConfig } from '@/core/api/live/live-calls'
import type { CallNotice, LiveCallPlugin } from '@/core/device/call-plugin'
import { IS_IOS_APP, IS_MOBILE_APP } from '@/core/device/surface'
import { numberOrNull, stringOrNull } from '@/core/rules/values'
import { createAudioGraph, resumeGraph, takePrewarmedAudio } from '../audio/graph'
import { hasUserMedia, openMicrophone, startMicCapture, stopTracks } from '../audio/microphone'
import { type CallPlayback, WebPlaybackQueue } from '../audio/playback'
import { CallTones } from '../audio/tones'
import { AudioWatchdog, type WatchedTrack } from '../audio/watchdog'
import { tolerate } from '../failures'
import { NativeAudioBridge } from '../native/bridge'
import { NativeCallHelper } from '../native/call-helper'
import { ECHO_GATE_PARAMS } from '../native/echo-gate'
import { liveCallPlugin } from '../native/plugin'
import { asRingtoneName } from '../native/ringtones'
import { NativeSocketTransport } from '../native/socket'
import { type CallSocket, webSocket } from '../session/line'
import type { LiveCallSession } from '../session/session'
import type { CallAttempt, FallbackReason } from './attempt'

const NATIVE_STATS_INTERVAL_MS = 5000
const GATE_COUNTERS = ['gated', 'gateOpens', 'guarded'] as const

/** Makes the attempt's session and puts it on screen. */
export type OpenSession = (playback: CallPlayback, socket: (url: string) => CallSocket) => LiveCallSession

const reportsClientState = (config: LiveConfig) => typeof config.mobile === 'boolean'

const clientStateToken = (...parts: (string | undefined)[]) =>
  parts
    .filter(Boolean)
    .join(':')
    .replace(/[^\w:.-]/gu, '_')
    .slice(0, 64)

interface Watched {
  context: ConstructorParameters<typeof AudioWatchdog>[0]['context']
  track: WatchedTrack | null
  playback: CallPlayback
  path(): ClientState['path']
  reacquireMic(): Promise<WatchedTrack | null>
}

/** Starts the watchdog. Gives the way to report out of turn, with the app's newest event if there is one. */
function watchAudio(attempt: CallAttempt, session: LiveCallSession, { track, playback, path, ...watched }: Watched) {
  let native: string | undefined
  function report(event = native): void {
    native = event
    if (attempt.watch && reportsClientState(attempt.config))
      session.reportClientState({ ...attempt.watch.snapshot(), native, path: path() })
  }
  const playing = { haltPlayback: () => playback.halt(), resumePlayback: () => playback.resume() }
  const reporting = { report: () => report(), checkLine: () => session.checkLine() }
  attempt.watch = new AudioWatchdog({ ...watched, ...playing, ...reporting, page: document }, track)
  attempt.watch.start()
  return report
}

/** Whether the web path can run. */
export function prepareWebAudio(attempt: CallAttempt): boolean {
  attempt.context = takePrewarmedAudio() ?? createAudioGraph() ?? undefined
  attempt.tones = attempt.context && new CallTones(attempt.context)
  return attempt.context !== undefined && hasUserMedia()
}

export function fallBackToWebAudio(attempt: CallAttempt, reason: FallbackReason): boolean {
  console.warn('[live] native audio not used:', reason)
  attempt.nativeAudio?.close()
  attempt.nativeAudio = undefined
  attempt.fallback = reason
  return prepareWebAudio(attempt)
}

/** Fails when the capture can't start. However it goes, no stream is left open that the attempt doesn't hold. */
export async function startWebCall(attempt: CallAttempt, context: AudioContext, first: MediaStream, open: OpenSession) {
  const { audio, mobileBackground } = attempt.config
  const playback = new WebPlaybackQueue(context, audio.output.sampleRateHz)
  const session = open(playback, webSocket)
  playback.events = session

  async function listenTo(stream: MediaStream): Promise<WatchedTrack | null> {
    attempt.capture?.stop()
    // Loading the processor takes a while, and a hang-up meanwhile must already close the microphone.
    attempt.capture = { setMuted() {}, stop: () => stopTracks(stream) }
    try {
      const options = { context, stream, sampleRateHz: audio.input.sampleRateHz, onFrame: session.sendAudio }
      if (!attempt.inputsClosed) attempt.capture = await startMicCapture(options)
    } catch (error) {
      stopTracks(stream)
      throw error
    }
    attempt.capture.setMuted(session.getSnapshot().muted)
    if (attempt.inputsClosed) attempt.capture.stop()
    return attempt.inputsClosed ? null : (stream.getAudioTracks()[0] ?? null)
  }

  const track = await listenTo(first)
  if (attempt.inputsClosed) return
  const report = watchAudio(attempt, session, {
    context,
    track,
    playback,
    path: () => (IS_MOBILE_APP ? { audio: 'web', fallback: attempt.fallback } : undefined),
    reacquireMic: async () => listenTo(await openMicrophone()),
  })
  if (!liveCallPlugin || mobileBackground !== true) return
  attempt.native = new NativeCallHelper(liveCallPlugin, ({ kind, detail }) => {
    if (kind === 'interruption-ended') resumeGraph(context)
    report(clientStateToken(kind, detail))
  })
}

/** Only iOS needs help against echoes: a ringtone to settle its canceller, a guard at the first words, and the gate. */
export const createNativeBridge = (plugin: LiveCallPlugin, config: LiveConfig) =>
  new NativeAudioBridge({
    plugin,
    inputRateHz: config.audio.input.sampleRateHz,
    outputRateHz: config.audio.output.sampleRateHz,
    now: Date.now,
    softwareAec: config.mobileSoftAec !== false,
    ringback: IS_IOS_APP ? asRingtoneName(config.mobileRingback) : null,
    firstGuardMs: (IS_IOS_APP && numberOrNull(config.mobileFirstGuardMs)) || 0,
    echoGate: IS_IOS_APP && config.mobileEchoGate !== false ? ECHO_GATE_PARAMS : null,
  })

/** Fails when the engine can't start. */
export async function startNativeCall(
  attempt: CallAttempt,
  bridge: NativeAudioBridge,
  notice: CallNotice,
  open: OpenSession,
) {
  await bridge.start(notice)
  bridge.tones.startRingback()
  if (liveCallPlugin && attempt.config.mobileTransport === 'native') {
    attempt.transport = new NativeSocketTransport(liveCallPlugin, { origin: location.origin, webSocket })
    await attempt.transport.supported()
  }
  if (attempt.closed) return
  const session = open(bridge.playback, attempt.transport?.socket ?? webSocket)
  bridge.playback.events = session
  attempt.capture = bridge.capture(session.sendAudio)
  watchNativeAudio(attempt, session, bridge)
}

function watchNativeAudio(attempt: CallAttempt, session: LiveCallSession, bridge: NativeAudioBridge): void {
  const { transport } = attempt
  let ofTransport: Awaited<ReturnType<LiveCallPlugin['audioTransportStats']>> | undefined
  let reported = ''
  const gateCounts = () =>
    Object.fromEntries(
      GATE_COUNTERS.map((name) => [name, bridge.stats[name] + (numberOrNull(ofTransport?.[name]) ?? 0)]),
    )

  const report = watchAudio(attempt, session, {
    context: bridge.context,
    track: bridge.track,
    playback: bridge.playback,
    path: () => ({
      audio: 'native',
      aec: stringOrNull(bridge.status.aec) ?? undefined,
      softAec: stringOrNull(bridge.status.softAec) ?? undefined,
      output: bridge.getSnapshot().output ?? undefined,
      ...bridge.stats,
      ...gateCounts(),
      transport: transport && (transport.active ? 'native' : 'web'),
      transportFallback: transport?.fallback ?? undefined,
    }),
    async reacquireMic() {
      await bridge.resumeEngine()
      return bridge.track.readyState === 'live' ? bridge.track : null
    },
  })
  bridge.onState = ({ kind, output, detail }) => report(clientStateToken(`audio-${kind}`, output, detail))

  const poll = setInterval(async () => {
    if (attempt.quiet) return clearInterval(poll)
    const counts = JSON.stringify([gateCounts(), ofTransport])
    if (counts !== reported) report()
    reported = counts
    if (transport?.active) ofTransport = (await tolerate(() => transport.plugin.audioTransportStats())) ?? ofTransport
  }, NATIVE_STATS_INTERVAL_MS)
}
