import { useEffect, useMemo } from 'react'
import { api } from '@/core/api'
import { rememberContext } from '@/core/session/session'
import { isBlank } from '@/core/text/invisible'

const REPEAT_AFTER_MS = 3000
const IDLE_MS = 2000

function createTypingEmitter(conversationId: string) {
  const isSameContext = rememberContext()
  let sentAt: number | null = null
  let idle: ReturnType<typeof setTimeout> | undefined

  function emit(done: boolean): void {
    sentAt = done ? null : Date.now()
    if (!isSameContext()) return
    api.emitTyping(conversationId, done).catch((error) => console.warn('[typing] emit failed', error))
  }

  function stop(): void {
    clearTimeout(idle)
    if (sentAt !== null) emit(true)
  }

  /** Sending empties the text, and so ends the signal too: in a task of its own, which the message's frame doesn't wait for. */
  function typed(text: string): void {
    clearTimeout(idle)
    const blank = isBlank(text)
    idle = setTimeout(stop, blank ? 0 : IDLE_MS)
    if (!blank && (sentAt === null || Date.now() - sentAt > REPEAT_AFTER_MS)) emit(false)
  }

  return { typed, stop }
}

/** Tells the others that the person is writing. Returns what to call with the text after each change. */
export function useTypingEmitter(conversationId: string): (text: string) => void {
  const { typed, stop } = useMemo(() => createTypingEmitter(conversationId), [conversationId])
  useEffect(() => stop, [stop])
  return typed
}
