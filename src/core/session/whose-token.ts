import type { Me } from '../api/account/account'
import { clamp } from '../rules/values'
import { errorStatus } from '../transport/api-error'
import { http } from '../transport/http'

const authFailureKind = (error: unknown) => (errorStatus(error) === 401 ? 'signed-out' : 'retry')
const authRetryDelay = (retries: number) => Math.min(30_000, 2000 * 2 ** clamp(retries, 0, 10))

interface Outcomes {
  onAnswer?(me: Me): void
  onRefusal?(): void
  onRetry?(): void
}

/** Asks whose token this is until the server says yes or no: an outage signs nobody out. Returns the way to stop. */
export function askWhoseToken(token: string, { onAnswer, onRefusal, onRetry }: Outcomes): () => void {
  let retries = 0
  let stopped = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function stopWaiting() {
    clearTimeout(timer)
    window.removeEventListener('online', retry)
  }
  function retry() {
    stopWaiting()
    onRetry?.()
    void ask()
  }
  async function ask() {
    try {
      const me = await http<Me>('/auth/me', { headers: { authorization: `Bearer ${token}` } })
      if (!stopped) onAnswer?.(me)
    } catch (error) {
      if (stopped) return
      if (authFailureKind(error) === 'signed-out') return onRefusal?.()
      timer = setTimeout(retry, authRetryDelay(retries++))
      window.addEventListener('online', retry)
    }
  }

  void ask()
  return () => {
    stopped = true
    stopWaiting()
  }
}
