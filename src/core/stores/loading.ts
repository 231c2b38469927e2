import { rememberContext } from '../session/session'

interface Load<Answer> {
  /** Loads under different keys (one a board, one a conversation) leave each other alone. */
  key?: string
  request(): Promise<Answer>
  onAnswer(answer: Answer): void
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
export function createLoader() {
  const newest = new Map<string, Turn>()

  /** An overtaken load ends together with the one that overtook it: whoever awaits it finds the store filled. */
  function run<Answer>({ key = '', request, onAnswer, onFailure, onEnd }: Load<Answer>): Promise<void> {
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

    turn.ended = request().then(
      (answer) => settle(() => onAnswer(answer)),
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
