// The employee's side of a call. It hears that somebody speaks, not what; a few typed words make it act.
import type { AgentState, LiveCaption, ServerMessage, ToolActivity } from '@/core/api/live/call-wire'
import { ENDING_MAX_LEAD_MS } from '@/core/rules/live/call-wire'
import { isCallOngoing } from '@/core/rules/live/live-call'
import { lookUp } from '@/core/rules/values'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import { newId } from '../ids'
import { cut } from '../messaging/views'
import { fromNow, MINUTE, now, SECOND } from '../time'
import { proposeHandoff } from './call-handoffs'
import { addTurn, endCall } from './calls'
import { linesOf, tell } from './lines'
import { inTurn, phrasesOf } from './phrases'
import type { LiveCallRecord } from './records'
import { sceneKindOf } from './scenes'
import { Ear, hum, OUTPUT_RATE_HZ, secondsToSay } from './speech'
import { refreshCard, turnsOf } from './views'
import { pitchOf } from './voices'

const PIECE_MS = 200
const AHEAD_MS = 1000
const BYTES_PER_MS = (OUTPUT_RATE_HZ / 1000) * 2
const IDLE_CHECK_AFTER_MS = 2 * MINUTE
const IDLE_END_AFTER_MS = 3 * MINUTE
const INTERNAL_ERROR = 1011

const IDLE_CHECK: ServerMessage = { type: 'error', code: 'idle_check', message: 'Still there?' }

interface Utterance {
  ref: string
  turnId: string
  text: string
  startedAt: number
  lengthMs: number
}

export class Talk {
  private readonly ear = new Ear()
  private state: Extract<ServerMessage, { type: 'agent' }> = { type: 'agent', state: 'listening', note: null }
  /** Raised to drop whatever the employee was about to do. */
  private thought = 0
  private utterance: Utterance | null = null
  private lookup: ToolActivity | null = null
  private heardRef = ''
  /** A typed text that has had no answer yet. */
  private unanswered: string | null = null
  private ending: ServerMessage | null = null
  private activeAt = Date.now()
  private askedIdleAt: number | null = null

  constructor(
    private readonly app: App,
    /** As it was at the start: only what never changes is read from it. */
    private readonly call: LiveCallRecord,
  ) {}

  /** What a client that joins must know. */
  get standing(): ServerMessage[] {
    const lookup: ServerMessage | null = this.lookup && { type: 'activity', ...this.lookup }
    return [this.state, lookup, this.ending, this.askedIdleAt === null ? null : IDLE_CHECK].filter(
      (each) => each !== null,
    )
  }

  pickUp(): void {
    this.after(900 * this.app.settings.pace, () => {
      if (this.record.state !== 'connecting' || !this.socket) return
      const call = this.app.db.liveCalls.update(this.call, { state: 'active', connectedAt: now() })
      refreshCard(this.app, call)
      this.tell({ type: 'ready' })
      this.say(this.scene?.greeting?.(this.app, call) ?? this.phrases.greeting(nameOf(this.app, call.agentId) ?? ''))
    })
  }

  hear(frame: Int16Array): void {
    const change = this.ear.hear(frame)
    if (change) this.app.store.write(() => (change === 'began' ? this.listen() : this.reply()))
  }

  read(text: string) {
    const turn = addTurn(this.app, this.call, { speaker: 'user', kind: 'typed', text })
    this.tell({ type: 'typed', seq: turnsOf(this.app, this.call).filter(({ kind }) => kind === 'typed').length })
    this.stillHere()
    const act = lookUp(this.acts, text.toLowerCase())
    if (act) return act()
    this.scene?.heard?.(this.app, this.record, turn)
    this.unanswered = text
    if (this.state.state === 'listening') this.rest()
  }

  /** The client has played the utterance to its end, or cut it off. */
  played(utteranceRef: unknown, whole: boolean): void {
    if (utteranceRef !== this.utterance?.ref) return
    if (whole) this.utterance = null
    this.breakOff()
    this.rest()
  }

  stillHere(): void {
    this.activeAt = Date.now()
    if (this.askedIdleAt !== null) this.tell({ type: 'error', code: 'idle_check_cleared', message: '' })
    this.askedIdleAt = null
  }

  keepCall(): void {
    if (this.ending) this.tell({ type: 'ending', state: 'cancelled', reason: 'kept' })
    this.ending = null
  }

  checkIdle(time: number): void {
    if (this.askedIdleAt === null) {
      if (time - this.activeAt >= IDLE_CHECK_AFTER_MS) this.askIfThere(time)
    } else if (time - this.askedIdleAt >= IDLE_END_AFTER_MS) endCall(this.app, this.call, 'idle')
  }

  /** Nobody hears it any more: the line has dropped, has moved or is closed. */
  hush(): void {
    this.thought++
    this.utterance = null
    this.state = { type: 'agent', state: 'listening', note: null }
  }

  private readonly acts: Record<string, () => void> = {
    offer: () => this.offer(false),
    auto: () => this.offer(true),
    missed: () => this.tell({ type: 'handoff_missed', id: newId('ho-'), text: this.phrases.tasks[0].title }),
    lookup: () => this.search(this.phrases.lookups, () => this.rest()),
    think: () => {
      this.think(this.phrases.pondering)
      this.soon(6 * SECOND, () => this.rest())
    },
    bye: () => this.sayGoodbye(),
    idle: () => this.askIfThere(Date.now()),
    line: () => {
      this.tell({ type: 'reconnecting' })
      this.after(3 * SECOND * this.app.settings.pace, () => this.tell({ type: 'ready' }))
    },
    enough: () => {
      for (const type of ['screen', 'camera'] as const) this.tell({ type, state: 'off' })
    },
    drop: () => this.app.store.afterSave(() => this.socket?.close(INTERNAL_ERROR)),
    credits: () => endCall(this.app, this.call, 'balance_exhausted'),
    fail: () => endCall(this.app, this.call, 'engine_failed'),
  }

  private listen(): void {
    this.breakOff()
    this.setState('listening')
    this.stillHere()
    this.keepCall()
    this.heardRef = newId('t-')
    this.caption({ ref: this.heardRef, speaker: 'user', text: '…', final: false })
  }

  private reply(): void {
    const spoken = turnsOf(this.app, this.call).filter(({ speaker, kind }) => speaker === 'user' && kind === 'speech')
    const { heard, misheard, lookup, answer } =
      this.scene?.exchange?.(this.app, this.record) ?? inTurn(this.phrases.exchanges, spoken.length)
    const line = { ref: this.heardRef, speaker: 'user' } as const
    this.caption({ ...line, text: misheard ?? heard })
    if (misheard) this.caption({ ...line, text: heard, revised: true })
    const turn = addTurn(this.app, this.call, { speaker: 'user', text: heard, revised: Boolean(misheard) })
    this.scene?.heard?.(this.app, this.record, turn)
    this.search(lookup ? [{ ...lookup, state: 'done' }] : [], () => this.say(answer))
  }

  private offer(automatic: boolean): void {
    proposeHandoff(this.app, this.record, { automatic })
    this.say(this.phrases.offer)
  }

  private sayGoodbye(): void {
    const ending = { type: 'ending', state: 'counting', endsAt: fromNow(ENDING_MAX_LEAD_MS) } as const
    this.ending = ending
    this.tell(ending)
    this.say(this.phrases.goodbye)
    this.after(ENDING_MAX_LEAD_MS, () => this.ending === ending && endCall(this.app, this.call, 'agent_hangup'))
  }

  private askIfThere(time: number): void {
    this.askedIdleAt = time
    this.tell(IDLE_CHECK)
  }

  private think(note: string | null = null): void {
    this.breakOff()
    this.setState('thinking', note)
  }

  private search([first, ...rest]: Omit<ToolActivity, 'id'>[], andThen: () => void) {
    this.think()
    if (!first) return this.soon(300, andThen)
    this.lookup = { id: newId('act-'), ...first }
    this.tell({ type: 'activity', ...this.lookup, state: 'running' })
    this.soon(700, () => this.search(rest, andThen))
  }

  private rest(): void {
    this.setState('listening')
    if (this.unanswered === null || this.ear.hearsSpeech) return
    this.soon(4 * SECOND, () => this.unanswered !== null && this.say(''))
  }

  private say(answer: string): void {
    this.breakOff()
    const noted = this.unanswered === null ? '' : this.phrases.noted(cut(this.unanswered, 60))
    const text = `${noted} ${answer}`.trim()
    this.unanswered = null
    const voice = this.app.db.voices.get(this.app.db.employees.get(this.call.agentId)?.voiceId)
    const pcm = hum(secondsToSay(text), pitchOf(voice))
    const turnId = addTurn(this.app, this.call, { speaker: 'agent', text }).id
    const utterance = { ref: newId('u-'), turnId, text, startedAt: Date.now(), lengthMs: pcm.length / BYTES_PER_MS }
    this.utterance = utterance
    this.setState('speaking')
    this.tell({ type: 'utterance', utteranceRef: utterance.ref, event: 'start' })
    this.sendPieces(utterance, pcm, 0)
    // A client that never reports back must not leave the employee speaking.
    this.after(utterance.lengthMs + 3 * SECOND, () => this.played(utterance.ref, true))
  }

  private sendPieces(utterance: Utterance, pcm: Buffer, fromMs: number): void {
    if (this.utterance !== utterance) return
    const { ref, text, startedAt, lengthMs } = utterance
    let sentMs = fromMs
    while (sentMs < Math.min(lengthMs, Date.now() - startedAt + AHEAD_MS)) {
      // The client plays the first piece at once, so its length is all the time that the second has to arrive.
      const untilMs = sentMs + (sentMs ? PIECE_MS : 2 * PIECE_MS)
      const piece = pcm.subarray(sentMs * BYTES_PER_MS, untilMs * BYTES_PER_MS)
      // Nothing may come between a header and its sound.
      this.tell({ type: 'audio', utteranceRef: ref, chunkRef: `${ref}-${sentMs}`, bytes: piece.length })
      this.app.store.afterSave(() => this.socket?.send(piece))
      sentMs = untilMs
    }
    const final = sentMs >= lengthMs
    this.caption({ ref, speaker: 'agent', text: partOf(text, sentMs / lengthMs), final })
    if (final) this.tell({ type: 'utterance', utteranceRef: ref, event: 'end', status: 'completed' })
    else this.after(PIECE_MS, () => this.sendPieces(utterance, pcm, sentMs))
  }

  /** Stops speaking, thinking and looking things up. The transcript keeps as much as was said. */
  private breakOff(): void {
    const { utterance, lookup } = this
    this.thought++
    this.utterance = this.lookup = null
    if (lookup) this.tell({ type: 'activity', ...lookup })
    if (lookup && lookup.state !== 'done')
      addTurn(this.app, this.call, { speaker: 'system', kind: 'note', text: this.phrases.notFound(lookup.label) })
    if (!utterance) return
    const said = partOf(utterance.text, (Date.now() - utterance.startedAt) / utterance.lengthMs)
    const { text } = this.app.db.callTurns.update(
      { id: utterance.turnId },
      { text: said === utterance.text ? said : `${said}…` },
    )
    this.tell({ type: 'utterance', utteranceRef: utterance.ref, event: 'end', status: 'interrupted' })
    this.caption({ ref: utterance.ref, speaker: 'agent', text })
  }

  private setState(state: AgentState, note: string | null = null): void {
    this.state = { type: 'agent', state, note }
    this.tell(this.state)
  }

  private caption(line: Omit<LiveCaption, 'final' | 'revised'> & Partial<LiveCaption>): void {
    this.tell({ type: 'transcript', final: true, revised: false, ...line })
  }

  /** The next step of the present thought, at the server's pace. */
  private soon(milliseconds: number, step: () => unknown): void {
    const { thought } = this
    this.after(milliseconds * this.app.settings.pace, () => thought === this.thought && step())
  }

  private after(milliseconds: number, step: () => unknown): void {
    this.app.timers.after(milliseconds, () => {
      const call = this.app.db.liveCalls.get(this.call.id)
      if (call && isCallOngoing(call)) this.app.store.write(() => void step())
    })
  }

  private tell(message: ServerMessage): void {
    tell(this.app, this.call, message)
  }

  private get record(): LiveCallRecord {
    return this.app.db.liveCalls.get(this.call.id) ?? this.call
  }

  private get socket() {
    return linesOf(this.app).get(this.call.id)?.socket
  }

  private get scene() {
    return sceneKindOf(this.app, this.call.scene)
  }

  private get phrases() {
    return phrasesOf(this.app, this.call.companyId)
  }
}

function partOf(text: string, share: number): string {
  const characters = [...text]
  return characters.slice(0, Math.max(1, Math.ceil(characters.length * share))).join('')
}
