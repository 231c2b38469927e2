// A minute of the employee's voice over a line that jitters, while a chat in sight is flooded; then interruptions.
import { setTimeout as sleep } from 'node:timers/promises'
import { callOn, launchWithDevices, watchWire } from '../../e2e/calls'
import { openChat } from '../../e2e/chat'
import { linesOf } from '../../server/live/lines'
import { conversations, people } from '../../server/testing'
import { mixedText } from '../../server/testing/filler'
import { type Figure, SHORT_CHAT } from '../stage'

const SPEECH_MS = 60_000
const JITTER_MS = 150
const INTERRUPTIONS = 3
/** The employee reads it back, which takes eight seconds. */
const LONG_TEXT = '春茶器十二件'.repeat(10)

declare global {
  interface Window {
    sound: { gaps: number; silentAfterMs: number[]; frameTimes: number[] }
  }
}

function listenIn() {
  const sound: Window['sound'] = { gaps: 0, silentAfterMs: [], frameTimes: [] }
  window.sound = sound
  const ends = new Map<string, number>()
  const interruptedAt = new Map<string, number>()
  let utterance = ''
  let clock: BaseAudioContext | undefined

  window.WebSocket = class extends WebSocket {
    constructor(url: string | URL) {
      super(url)
      this.addEventListener('message', ({ data, timeStamp }) => {
        const message = typeof data === 'string' ? JSON.parse(data) : {}
        if (message.type === 'audio') utterance = message.utteranceRef
        if (message.status === 'interrupted') interruptedAt.set(message.utteranceRef, timeStamp)
      })
    }
    override send(data: string | Uint8Array<ArrayBuffer>) {
      if (typeof data !== 'string') sound.frameTimes.push(clock?.currentTime ?? 0)
      super.send(data)
    }
  }
  window.AudioContext = class extends AudioContext {
    constructor(options?: AudioContextOptions) {
      super(options)
      clock = this
    }
  }
  const { start } = AudioBufferSourceNode.prototype
  AudioBufferSourceNode.prototype.start = function (when = 0) {
    const ref = utterance
    if (when - (ends.get(ref) ?? when) > 0.0001) sound.gaps++
    ends.set(ref, when + (this.buffer?.duration ?? 0))
    this.addEventListener('ended', () => {
      const since = interruptedAt.get(ref)
      if (since) sound.silentAfterMs.push(performance.now() - since)
    })
    start.call(this, when)
  }
}

export const call: Figure = {
  launch: launchWithDevices,
  lines: [
    { what: 'gaps inside utterances, in a minute of jittering speech', unit: '', bar: { atMost: 0 } },
    { what: 'microphone frames lost meanwhile', unit: '', bar: { atMost: 0 } },
    { what: 'interruption to silence, longest', unit: 'ms', bar: { atMost: 100 } },
  ],
  async measure({ open, server }) {
    const page = await open({ as: people.owner, prepare: (fresh) => fresh.addInitScript(listenIn) })
    const wire = watchWire(page)
    const reports = (event: string) => wire.messages.filter((message) => message.event === event).length
    await openChat(page, conversations.withSteward)
    await page.getByRole('button', { name: 'Call', exact: true }).click()
    await callOn(page).getByText('Speaking', { exact: true }).waitFor()
    await page.keyboard.press('m')
    await page.locator(`[data-stop="${SHORT_CHAT}"]`).click()

    const [{ socket, talk } = {}] = linesOf(server.app).values()
    if (!socket || !talk) throw new Error('There is no call')
    const send = socket.send.bind(socket)
    let delivered = Promise.resolve()
    // Each frame is 150 ms under way, give or take as much again, and none overtakes another.
    socket.send = (data: string | Buffer) => {
      const due = sleep(Math.random() * 2 * JITTER_MS)
      delivered = Promise.all([delivered, due]).then(() => send(data))
    }
    async function speakUntil(isOver: () => boolean): Promise<void> {
      for (let turn = 0; !isOver(); turn++) {
        if (turn % 20 === 0) server.write(() => talk?.read(LONG_TEXT))
        server.say(SHORT_CHAT, people.admin.id, mixedText(turn) ?? '')
        await sleep(50)
      }
    }

    const until = Date.now() + SPEECH_MS
    await speakUntil(() => Date.now() > until)
    const wanted = reports('stopped') + INTERRUPTIONS
    await page.locator('.kv-call-pill').click()
    await page.getByRole('button', { name: 'Unmute' }).click()
    await speakUntil(() => reports('stopped') >= wanted)
    await sleep(500)

    const { gaps, silentAfterMs, frameTimes } = await page.evaluate(() => window.sound)
    const dueFrames = Math.floor(((frameTimes.at(-1) ?? 0) - (frameTimes[0] ?? 0)) * 10) + 1
    return [
      gaps,
      Math.max(0, dueFrames - frameTimes.length),
      silentAfterMs.length ? Math.max(...silentAfterMs) : Number.NaN,
    ]
  },
}
