import { useEffect, useRef, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { WebLoginClientFrame } from '@/core/api/inbox/web-logins'
import { WEB_LOGIN_ERROR_KEYS } from '@/core/rules/inbox/web-logins'
import { lookUp, parseJsonRecord, stringOrEmpty } from '@/core/rules/values'
import { errorCode } from '@/core/transport/api-error'
import { wsOrigin } from '@/core/transport/origin'
import { afterClose, afterFrame, type LiveLogin, type LoginSession } from './session-state'

export interface LoginControls {
  /** Dropped unless the socket is open. */
  send(frame: WebLoginClientFrame): void
  change(patch: (live: LiveLogin) => Partial<LiveLogin>): void
}

/** One socket, for as long as the dialog is open. */
export function useLoginSession(id: string) {
  const [session, setSession] = useState<LoginSession>({ phase: 'connecting' })
  const [pageUrl, setPageUrl] = useState('')
  const socket = useRef<WebSocket>(null)
  const ticket = useRef<Promise<{ path: string }>>(null)

  useEffect(() => {
    const listening = new AbortController()
    const { signal } = listening

    function receive({ data }: MessageEvent) {
      const frame = parseJsonRecord(String(data))
      const now = Date.now()
      if (frame?.t === 'page') setPageUrl(stringOrEmpty(frame.url))
      else if (frame) setSession((held) => afterFrame(held, frame, now))
    }

    async function connect() {
      ticket.current ??= extendedApi.webLoginSession(id)
      const { path } = await ticket.current
      if (signal.aborted) return
      socket.current = new WebSocket(wsOrigin() + path)
      socket.current.addEventListener('message', receive, { signal })
      socket.current.addEventListener('close', () => setSession(afterClose), { signal })
    }

    connect().catch((failure) => {
      ticket.current = null
      const text = lookUp(WEB_LOGIN_ERROR_KEYS, errorCode(failure)) ?? 'webLogin.errGeneric'
      if (!signal.aborted) setSession({ phase: 'failed', text })
    })
    return () => {
      listening.abort()
      socket.current?.close()
    }
  }, [id])

  const controls: LoginControls = {
    send(frame) {
      if (socket.current?.readyState === WebSocket.OPEN) socket.current.send(JSON.stringify(frame))
    },
    change: (patch) => setSession((held) => (held.phase === 'live' ? { ...held, ...patch(held) } : held)),
  }
  return { session, pageUrl, controls, hangUp: () => socket.current?.close() }
}
