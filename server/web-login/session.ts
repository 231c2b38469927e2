// The socket of a live login. What must never break:
// 1. What a person types is compared and forgotten: it reaches no record, no log and no frame.
// 2. Every fill, switch and refresh is answered by a "form" or an "ended".
// 3. A request has one session. A later socket of the same person takes it over; anyone else is told "busy".
// 4. A "qr" or "code_sent" frame carries the step that asked for it.
import type { WebSocket } from 'ws'
import type { WebLoginOutcome, WebLoginServerFrame } from '@/core/api/inbox/web-logins'
import { fieldsOf, parseJsonRecord, trimmedOrNull, type UnknownRecord } from '@/core/rules/values'
import type { App } from '../app'
import { flagsOf } from '../company/flags'
import { employeeOf } from '../company/participants'
import type { Identity } from '../http/identity'
import { memberOf } from '../http/membership'
import { inMemory } from '../memory'
import type { SocketRoute } from '../realtime/socket-route'
import { MINUTE, SECOND } from '../time'
import { qrPicture } from './pictures'
import type { WebLoginRecord } from './records'
import { endLogin, isWaiting, mayHelp, type OpenSession, sessionsOf } from './requests'
import { ExampleSite } from './site'
import { type LoginTexts, loginTextsOf } from './texts'

const IDLE_MS = 5 * MINUTE
/** No frame comes while the person works on the remote desktop. */
const ON_PAGE_MS = 30 * MINUTE

const lastCodeAt = inMemory(() => new Map<string, number>())

/** None unless the employee is there and its computer can be reached. */
export function browserOf(app: App, { companyId, agentId }: WebLoginRecord) {
  const computer = app.db.computers.get(employeeOf(app, companyId, agentId)?.config.computerId)
  return computer?.status === 'offline' ? undefined : computer
}

function obstacleTo(app: App, requestId: string, userId: string): WebLoginOutcome | null {
  const login = app.db.webLogins.get(requestId)
  const member = login && memberOf(app, login.companyId, userId)
  if (!member || !mayHelp(app, member, login) || !flagsOf(app, login.companyId).kovra_web_login) return 'interrupted'
  if (!isWaiting(login)) return 'wrong_page'
  if (!browserOf(app, login)) return 'page_gone'
  const isTaken = [...sessionsOf(app)].some(([id, session]) =>
    id === requestId ? session.userId !== userId : app.db.webLogins.get(id)?.agentId === login.agentId,
  )
  return isTaken ? 'busy' : null
}

function sayLast(socket: WebSocket, outcome: WebLoginOutcome): void {
  socket.send(JSON.stringify({ t: 'ended', outcome }))
  socket.close()
}

class Session implements OpenSession {
  readonly userId: string
  private readonly texts: LoginTexts
  private readonly site: ExampleSite
  private socket?: WebSocket
  private frames = 0

  constructor(
    private readonly app: App,
    private readonly login: WebLoginRecord,
    private readonly user: Identity['user'],
  ) {
    this.userId = user.id
    this.texts = loginTextsOf(app, login.companyId)
    this.site = new ExampleSite(this.texts, login.slider ? 'slider' : 'password')
    sessionsOf(app).set(login.id, this)
  }

  attach(socket: WebSocket): void {
    if (this.socket) sayLast(this.socket, 'left')
    this.socket = socket
    socket.on('message', (data) => this.socket === socket && this.receive(parseJsonRecord(String(data)) ?? {}))
    socket.on('close', () => this.socket === socket && this.end('left'))
    this.send({ t: 'page', url: `${this.login.origin}/login` })
    this.send(this.site.form())
    this.endWhenIdle(IDLE_MS)
  }

  end(outcome: WebLoginOutcome): void {
    if (!this.socket) return
    sayLast(this.socket, outcome)
    this.socket = undefined
    sessionsOf(this.app).delete(this.login.id)
  }

  private send(frame: WebLoginServerFrame): void {
    this.socket?.send(JSON.stringify(frame))
  }

  /** The right, the request and the computer may each have gone since the socket opened. */
  private mayGoOn(): boolean {
    const obstacle = obstacleTo(this.app, this.login.id, this.userId)
    if (obstacle) this.end(obstacle)
    return this.socket !== undefined
  }

  private receive(frame: UnknownRecord): void {
    if (!this.mayGoOn()) return
    const { site } = this
    this.endWhenIdle(frame.t === 'web' ? ON_PAGE_MS : IDLE_MS)
    if (frame.t === 'done') this.finish('done')
    else if (frame.t === 'cancel') this.finish('cancelled')
    else if (frame.t === 'send_code') this.sendCode(frame)
    else if (frame.t === 'fill' || frame.t === 'switch' || frame.t === 'refresh') {
      const isCurrent = frame.step === site.step
      if (isCurrent && frame.t === 'switch') this.switchTo(frame.to)
      const next = isCurrent && frame.t === 'fill' ? site.fill(fieldsOf(frame.values)) : site.form()
      if (next === 'signed in') this.finish('logged_in')
      else this.send(next)
    }
  }

  private finish(outcome: 'logged_in' | 'done' | 'cancelled'): void {
    const { app, login, userId } = this
    app.store.write(() => {
      app.store.afterSave(() => this.end(outcome))
      endLogin(app, login, outcome === 'cancelled' ? outcome : 'done', userId)
    })
  }

  /** On the QR page, the site acts as if somebody scanned the second picture and confirmed it. */
  private switchTo(way: unknown): void {
    this.site.switchTo(way)
    if (this.site.page !== 'qr') return
    const { step } = this.site
    const onThisPage = (seconds: number, task: () => void) =>
      this.after(seconds, () => this.site.step === step && this.mayGoOn() && task())
    onThisPage(10, () => this.send({ t: 'qr', step, image: qrPicture() }))
    onThisPage(20, () => this.send({ t: 'qr', step }))
    onThisPage(25, () => this.finish('logged_in'))
  }

  /** The text message goes to the outbox, under the person's own address. */
  private sendCode({ step, values }: UnknownRecord): void {
    const { app, login, texts, site } = this
    if (step !== site.step || site.page !== 'sms') return
    const isTooSoon = Date.now() - (lastCodeAt(app).get(login.id) ?? 0) < MINUTE
    const error = trimmedOrNull(fieldsOf(values).phone) ? (isTooSoon ? texts.tooSoon : undefined) : texts.noPhone
    if (!error) {
      lastCodeAt(app).set(login.id, Date.now())
      const mail = { to: this.user.email, kind: 'email', subject: texts.codeMail, text: site.newCode() } as const
      app.store.write(() => app.outbox.send(mail))
    }
    this.after(1, () => this.send({ t: 'code_sent', step, error }))
  }

  private after(seconds: number, task: () => void): void {
    this.app.timers.after(seconds * SECOND * this.app.settings.pace, () => this.socket && task())
  }

  private endWhenIdle(milliseconds: number): void {
    const frames = ++this.frames
    this.app.timers.after(milliseconds, () => frames === this.frames && this.end('timeout'))
  }
}

/** Its subject is the request's id. */
export const loginSocket: SocketRoute<string> = {
  path: '/api/kovra/web-logins/socket',
  reusable: true,
  maxPayload: 64 * 1024,
  open(app, socket, { user, subject: requestId }) {
    const login = app.db.webLogins.get(requestId)
    const obstacle = obstacleTo(app, requestId, user.id)
    if (obstacle || !login) return sayLast(socket, obstacle ?? 'interrupted')
    const open = sessionsOf(app).get(requestId)
    const session = open instanceof Session ? open : new Session(app, login, user)
    session.attach(socket)
  },
}
