// A work computer's runtime, as far as the local server asks for one: it pairs, and says that it is there.
import type { RuntimeKey, RuntimePairing } from '@/core/api/computers/runtime'
import { RUNTIME_REPORT_MS } from '@/core/rules/computers/pairing'

/** The server answered, and said no. */
export class Refused extends Error {}

export async function callServer<Answer>(server: string, path: string, request: RequestInit): Promise<Answer> {
  const response = await fetch(`${server}/api${path}`, request)
  const answer = await response.json()
  if (response.ok) return answer as Answer
  const { error } = answer as { error: string }
  throw response.status < 500 ? new Refused(error) : new Error(error)
}

const post = (body: object) => ({
  method: 'POST',
  headers: { 'content-type': 'application/json' },
  body: JSON.stringify(body),
})

export type SimulatedRuntime = Awaited<ReturnType<typeof pairRuntime>>

/** Redeems the code. The computer is online from then on, through outages too, until it is stopped or removed. */
export async function pairRuntime(server: string, pairing: RuntimePairing, onRemoved?: () => void) {
  const key = await callServer<RuntimeKey>(server, '/runtime/pair', post(pairing))
  let timer: ReturnType<typeof setInterval> | undefined

  async function report(running: boolean) {
    try {
      await callServer(server, '/runtime/report', post({ ...key, running }))
    } catch (error) {
      if (!(error instanceof Refused)) return
      clearInterval(timer)
      onRemoved?.()
    }
  }

  function setRunning(running: boolean) {
    clearInterval(timer)
    if (running) timer = setInterval(report, RUNTIME_REPORT_MS, true)
    return report(running)
  }

  await setRunning(true)
  return { computerId: key.computerId, setRunning }
}
