// What keeps a store true while answers and events cross.
import { rememberContext } from '../session/session'

type Change<Value> = (value: Value) => Value

/**
 * An answer shows the moment at which the server wrote it, and would undo the events heard since. Changes noted
 * while it travels are applied to it again, so each must do no harm to an answer that already shows it.
 */
export function createReplay<Value>() {
  const travelling = new Set<{ key: string; missed: Change<Value>[] }>()
  return {
    note(change: Change<Value>, key = ''): void {
      for (const request of travelling) if (request.key === key) request.missed.push(change)
    },
    async during<Answer>(load: () => Promise<Answer>, key = '') {
      const request = { key, missed: [] as Change<Value>[] }
      travelling.add(request)
      const answer = await load().finally(() => travelling.delete(request))
      return { answer, catchUp: (value: Value) => request.missed.reduce((sum, change) => change(sum), value) }
    },
  }
}

interface Load<Answer, Value> {
  /** Loads under different keys (one a board, one a conversation) leave each other alone. */
  key?: string
  request(): Promise<Answer>
  /** `catchUp` applies what was noted under this key while the answer travelled. */
  onAnswer(answer: Answer, catchUp: Change<Value>): void
  /** Without it the failure reaches the caller. */
  onFailure?(error: unknown): void
  /** After either outcome: the place to lower a `loading` flag. */
  onEnd?(): void
}

interface Turn {
  isSameContext(): boolean
  ended?: Promise<void>
}

/**
 * Orders a store's loads. Only the newest load of the current person and company is heard, so a late answer
 * never overwrites a fresher one and a `loading` flag is lowered by the load that raised it last.
 */
export function createLoader<Value = never>() {
  const replay = createReplay<Value>()
  const newest = new Map<string, Turn>()

  /** An overtaken load ends together with the one that overtook it: whoever awaits it finds the store filled. */
  function run<Answer>({ key = '', request, onAnswer, onFailure, onEnd }: Load<Answer, Value>): Promise<void> {
    const turn: Turn = { isSameContext: rememberContext() }
    newest.set(key, turn)

    function settle(apply: () => void) {
      if (!turn.isSameContext()) return
      if (newest.get(key) !== turn) return onFailure ? running(key)?.catch(() => {}) : running(key)
      newest.delete(key)
      try {
        apply()
      } finally {
        onEnd?.()
      }
    }
    function fail(error: unknown) {
      if (!onFailure) throw error
      onFailure(error)
    }

    turn.ended = replay.during(request, key).then(
      ({ answer, catchUp }) => settle(() => onAnswer(answer, catchUp)),
      (error) => settle(() => fail(error)),
    )
    return turn.ended
  }

  function running(key = '') {
    const turn = newest.get(key)
    return turn?.isSameContext() ? turn.ended : undefined
  }

  return {
    run,
    /** A change that an answer on its way must not undo. */
    note: replay.note,
    /** The load on its way, for a caller that would rather wait for it than ask again. */
    running,
    /** An event that arrives now may be newer than the answer on its way: load again rather than apply it. */
    isRunning: (key = '') => running(key) !== undefined,
    /** Nothing of the running load will be heard. */
    abandon: (key = '') => void newest.delete(key),
  }
}

/** A write's answer always reaches its caller, but reaches the store only if person and company stayed the same. */
export async function commit<Answer>(
  write: () => Promise<Answer>,
  apply: (answer: Answer) => unknown,
): Promise<Answer> {
  const isSameContext = rememberContext()
  const answer = await write()
  if (isSameContext()) await apply(answer)
  return answer
}

/** A request that hangs must not hold up the next one for ever. */
const LONGEST_TURN_MS = 10_000

/** For work that every event asks for: calls made while it runs are answered by one more run afterwards. */
export function coalesced(work: (key: string) => Promise<unknown>): (key?: string) => void {
  const turns = new Map<string, { again: boolean; isSameContext(): boolean }>()

  function run(key = ''): void {
    const running = turns.get(key)
    if (running?.isSameContext()) {
      running.again = true
      return
    }
    const turn = { again: false, isSameContext: rememberContext() }
    const timer = setTimeout(end, LONGEST_TURN_MS)
    function end() {
      clearTimeout(timer)
      if (turns.get(key) !== turn) return
      turns.delete(key)
      if (turn.again && turn.isSameContext()) run(key)
    }
    turns.set(key, turn)
    work(key).then(end, end)
  }
  return run
}
