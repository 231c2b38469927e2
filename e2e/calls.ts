// A browser with a microphone, a camera and a screen, and the way round a call, for journeys and the bench.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { hum, toWav } from '../server/live/speech'
import { launchBrowser } from './browser'

const RATE_HZ = 48_000

/** Its microphone hears 1.5 s of speech every 3.5 s. Sound plays by the usual rule: only after a press. */
export async function launchWithDevices() {
  const folder = mkdtempSync(join(tmpdir(), 'kovra-speech-'))
  const file = join(folder, 'talk.wav')
  const second = Buffer.alloc(RATE_HZ * 2)
  writeFileSync(file, toWav(Buffer.concat([second, hum(1.5, 130, RATE_HZ), second]), RATE_HZ))
  const browser = await launchBrowser(
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    `--use-file-for-fake-audio-capture=${file}`,
    '--autoplay-policy=document-user-activation-required',
  )
  return browser.on('disconnected', () => rmSync(folder, { recursive: true, force: true }))
}

declare global {
  interface Window {
    openedTracks: MediaStreamTrack[]
  }
}

export const watchTracks = (page: Page) =>
  page.addInitScript(() => {
    window.openedTracks = []
    for (const name of ['getUserMedia', 'getDisplayMedia'] as const) {
      const request = navigator.mediaDevices[name].bind(navigator.mediaDevices)
      navigator.mediaDevices[name] = async (constraints) => {
        const stream = await request(constraints)
        window.openedTracks.push(...stream.getTracks())
        return stream
      }
    }
  })

/** The kinds of the tracks that still run. */
export const liveTracks = (page: Page) =>
  page.evaluate(() => window.openedTracks.filter(({ readyState }) => readyState === 'live').map(({ kind }) => kind))

/** Gathers what the page sends on its calls' sockets. */
export function watchWire(page: Page) {
  const wire = { messages: [] as Record<string, unknown>[], frames: [] as Buffer[], openSockets: 0 }
  page.on('websocket', (socket) => {
    if (!socket.url().includes('/live/connect')) return
    wire.openSockets++
    socket.on('close', () => wire.openSockets--)
    socket.on('framesent', ({ payload }) =>
      typeof payload === 'string' ? wire.messages.push(JSON.parse(payload)) : wire.frames.push(payload),
    )
  })
  return wire
}

export const callOn = (page: Page) => page.locator('.kv-call')

export async function typeInCall(page: Page, text: string): Promise<void> {
  const field = page.locator('.kv-call-typing input')
  if (!(await field.isVisible())) await page.locator('.kv-call-controls [aria-expanded]').click()
  await field.fill(text)
  await field.press('Enter')
}
