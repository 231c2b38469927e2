import type { IncomingMessage } from 'node:http'
import { setTimeout as sleep } from 'node:timers/promises'
import type { EventType, RealtimeEvent } from '@/core/api/events'
import type { Courier } from '../realtime/hub'
import type { Answer } from '../server'

interface Tampering {
  /** Applies this often; without it, until `release()`. */
  times?: number
  /** Keeps it back until `release()`. */
  hold?: boolean
  /** Keeps it back this many milliseconds. */
  delay?: number
  /** Carries the request out, or sends the event, twice. */
  repeat?: boolean
}

export interface AnswerTampering extends Tampering {
  when?: (request: Request) => boolean
  /** Whether a request that is kept back has been carried out already ("after", the default) or not yet. */
  stage?: 'before' | 'after'
  /** The connection breaks, before the request was carried out or after. */
  drop?: 'before' | 'after'
  /** With `status` or `body`, this is the answer; the request is carried out only with `stage: 'after'`. */
  status?: number
  body?: unknown
  /** Changes the real answer's JSON. */
  edit?: (answer: never) => unknown
}

export interface EventTampering extends Tampering {
  when?: (event: RealtimeEvent) => boolean
  /** Only what goes to this person. */
  userId?: string
  drop?: boolean
}

/** One standing order, with the means to watch it and to end it. */
export class Interception<How extends Tampering = Tampering> {
  /** How often it has applied. */
  hits = 0
  private ended = false
  private markReached = () => {}
  private markReleased = () => {}
  /** Settles when the first request or event has run into it. */
  readonly reached = new Promise<void>((resolve) => {
    this.markReached = resolve
  })
  private readonly released = new Promise<void>((resolve) => {
    this.markReleased = resolve
  })

  constructor(readonly how: How) {}

  get active(): boolean {
    return !this.ended && this.hits < (this.how.times ?? Infinity)
  }

  /** Lets go of what is held, and applies no more. */
  release(): void {
    this.ended = true
    this.markReleased()
  }

  async keepBack(): Promise<void> {
    this.markReached()
    if (this.how.hold) await this.released
    if (this.how.delay) await sleep(this.how.delay)
  }
}

/** "POST /conversations/:id/messages": ":name" is one segment, "*" is anything, and a missing method is any method. */
function toRegExp(pattern: string): RegExp {
  const source = pattern
    .replace(/[.?+()[\]]/g, '\\$&')
    .replace(/:\w+/g, '[^/?]+')
    .replaceAll('*', '.*')
  return new RegExp(`^${/^[A-Z]+ /.test(pattern) ? '' : '[A-Z]+ '}${source}(\\?.*)?$`)
}

/** Browsers silently repeat a request whose connection merely closes; they don't after nonsense. */
function breakConnection({ socket }: IncomingMessage): Promise<Response> {
  socket.end('\0\r\n\r\n\0\0\0\0\0\0\0\0')
  return new Promise(() => {})
}

async function tamper(
  interception: Interception<AnswerTampering>,
  request: Request,
  answer: Answer,
  incoming: IncomingMessage,
) {
  const { stage, drop, status, body, edit, repeat } = interception.how
  const replaced = status !== undefined || body !== undefined
  const carryOut = async () => {
    if (repeat) await answer(request.clone())
    return answer(request)
  }
  const early = (stage ?? drop ?? (replaced ? 'before' : 'after')) === 'after' ? await carryOut() : undefined
  await interception.keepBack()
  if (drop) return breakConnection(incoming)
  if (replaced) return Response.json(body ?? { error: 'Refused by a test' }, { status })
  const real = early ?? (await carryOut())
  return edit ? Response.json(edit((await real.json()) as never), { status: real.status }) : real
}

/** Stands between the server and its clients. Of several orders that match, the newest applies. */
export class Interceptor {
  readonly requests: string[] = []
  private readonly answers: { pattern: RegExp; interception: Interception<AnswerTampering> }[] = []
  private readonly events: { type: EventType | '*'; interception: Interception<EventTampering> }[] = []

  /** A pattern is matched against "METHOD /path?query", without "/api". */
  readonly intercept = (pattern: string | RegExp, how: AnswerTampering): Interception => {
    const interception = new Interception(how)
    this.answers.unshift({ pattern: typeof pattern === 'string' ? toRegExp(pattern) : pattern, interception })
    return interception
  }

  readonly interceptEvents = (type: EventType | '*', how: EventTampering): Interception => {
    const interception = new Interception(how)
    this.events.unshift({ type, interception })
    return interception
  }

  readonly relay = (request: Request, answer: Answer, incoming: IncomingMessage): ReturnType<Answer> => {
    const { pathname, search } = new URL(request.url)
    const line = `${request.method} ${pathname.replace(/^\/api/, '')}${search}`
    if (pathname.startsWith('/api/')) this.requests.push(line)
    const { interception } =
      this.answers.find(
        ({ pattern, interception: { active, how } }) => active && pattern.test(line) && (how.when?.(request) ?? true),
      ) ?? {}
    if (!interception) return answer(request)
    interception.hits++
    return tamper(interception, request, answer, incoming)
  }

  readonly courier: Courier = (event: RealtimeEvent, userId, deliver) => {
    const { interception } =
      this.events.find(
        ({ type, interception: { active, how } }) =>
          active &&
          [event.type, '*'].includes(type) &&
          (how.userId ?? userId) === userId &&
          (how.when?.(event) ?? true),
      ) ?? {}
    if (!interception) return deliver()
    const { drop, repeat } = interception.how
    interception.hits++
    interception.keepBack().then(() => {
      if (!drop) deliver()
      if (repeat) deliver()
    })
  }
}
