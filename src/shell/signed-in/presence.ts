// Tells the server whether the person is in front of the client, so that it knows when to push.
import { isDocumentHidden } from '@/core/device/attention'
import { IS_NATIVE_APP } from '@/core/device/surface'
import { onEvent } from '@/core/transport/events'
import { ws } from '@/core/transport/socket'

const IDLE_AFTER_MS = 120_000
const PRESENCE_CHECK_MS = 10_000
const PRESENCE_RESEND_MS = 30_000

/** A phone's web view rarely has the focus, even in front. */
const isForeground = (visible: boolean, focused: boolean, native: boolean, idleMs: number) =>
  visible && (native || focused) && idleMs < IDLE_AFTER_MS

let stopPresence: (() => void) | undefined

export function startPresence(): () => void {
  if (stopPresence) return stopPresence
  let lastInputAt = Date.now()
  let sent: { foreground: boolean; at: number } | undefined

  function report() {
    const now = Date.now()
    const foreground = isForeground(!isDocumentHidden(), document.hasFocus(), IS_NATIVE_APP, now - lastInputAt)
    if (sent?.foreground === foreground && (!foreground || now - sent.at < PRESENCE_RESEND_MS)) return
    if (ws.send({ type: 'presence', foreground })) sent = { foreground, at: now }
  }
  function noteInput() {
    const wasIdle = Date.now() - lastInputAt >= IDLE_AFTER_MS
    lastInputAt = Date.now()
    if (wasIdle) report()
  }

  const listening = new AbortController()
  const { signal } = listening
  for (const type of ['pointerdown', 'keydown', 'wheel', 'touchstart']) {
    window.addEventListener(type, noteInput, { signal, passive: true, capture: true })
  }
  for (const type of ['focus', 'blur']) window.addEventListener(type, report, { signal })
  document.addEventListener('visibilitychange', report, { signal })
  const timer = setInterval(report, PRESENCE_CHECK_MS)
  const stopHearing = onEvent('hello', () => {
    sent = undefined
    report()
  })
  report()

  stopPresence = () => {
    listening.abort()
    clearInterval(timer)
    stopHearing()
    stopPresence = undefined
  }
  return stopPresence
}
