// What keeps a store true while answers and events cross.
import { rememberContext } from '../session/session'

export function once(install: () => void): () => void {
  let installed = false
  return () => {
    if (installed) return
    installed = true
    install()
  }
}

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
