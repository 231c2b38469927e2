import { randomBytes } from 'node:crypto'
import { appendFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { DIRECT } from '../../e2e/browser'
import { downloadBy, openComputer, sha256Of } from '../../e2e/computer'
import type { Product } from '../../e2e/harness'
import { setRuntime } from '../../server/remote/records'
import { computers, people } from '../../server/testing'
import type { Figure } from '../stage'

const MEGABYTES = 256
const MIB = 2 ** 20
const MESSAGE_BYTES = 65_536

declare global {
  var longestTaskMs: number
  var bareChannel: RTCDataChannel
  var barePeer: RTCPeerConnection
}

async function speedOf(move: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await move()
  return MEGABYTES / ((performance.now() - start) / 1000)
}

/** The most that the page holds, after forced collections, while `work` runs. */
async function mostHeld(page: Page, work: Promise<unknown>): Promise<number> {
  const devtools = await page.context().newCDPSession(page)
  let [most, isDone] = [0, false]
  const end = () => {
    isDone = true
  }
  work.then(end, end)
  while (!isDone) {
    await devtools.send('HeapProfiler.collectGarbage')
    const { usedSize, backingStorageSize } = await devtools.send('Runtime.getHeapUsage')
    most = Math.max(most, usedSize + backingStorageSize)
  }
  await work
  return most / MIB
}

/** From the person's choice of a file until it stands in the list, and from the press until it is saved. */
async function measureProduct({ server }: Product, page: Page): Promise<number[]> {
  const path = join(server.dataDir, 'large.raw')
  for (let written = 0; written < MEGABYTES; written += 16) appendFileSync(path, randomBytes(16 * MIB))
  const window = await openComputer(page, 'files')
  await window.getByRole('button', { name: 'inbox', exact: true }).click()
  const send = async (landsAs: string) => {
    await window.locator('input[type=file]').setInputFiles(path)
    await window.getByText(`inbox/${landsAs} ·`).waitFor({ timeout: 120_000 })
  }
  async function fetchBack(name: string) {
    let saved = ''
    const speed = await speedOf(async () => {
      saved = await downloadBy(page, () => window.getByRole('button', { name: `Download ${name}` }).click())
    })
    if ((await sha256Of(saved)) !== (await sha256Of(path))) throw new Error('Other bytes came back')
    return speed
  }

  await window.getByText('Direct, local network').waitFor()
  await page.evaluate(() => {
    globalThis.longestTaskMs = 0
    new PerformanceObserver((tasks) => {
      longestTaskMs = Math.max(longestTaskMs, ...tasks.getEntries().map(({ duration }) => duration))
    }).observe({ type: 'longtask' })
  })
  const up = await speedOf(() => send('large.raw'))
  const longestTask = await page.evaluate(() => longestTaskMs)
  const down = await fetchBack('large.raw')
  const held = await mostHeld(page, send('large (2).raw'))

  server.write(() => setRuntime(server.app, computers.desk, { direct: false }))
  await page.reload()
  await openComputer(page, 'files')
  await window.getByRole('button', { name: 'inbox', exact: true }).click()
  await window.getByText('large (2).raw').waitFor()
  return [up, down, held, longestTask, await speedOf(() => send('large (3).raw')), await fetchBack('large (3).raw')]
}

/** The same bytes over a data channel that nobody reads from a file, hashes or saves. */
async function measureBare(page: Page): Promise<number[]> {
  const { PeerConnection, cleanup } = await import('node-datachannel')
  const offer = await page.evaluate(async () => {
    globalThis.barePeer = new RTCPeerConnection()
    globalThis.bareChannel = barePeer.createDataChannel('bare')
    await barePeer.setLocalDescription()
    return barePeer.localDescription?.sdp ?? ''
  })
  const peer = new PeerConnection('bare', { iceServers: [], bindAddress: '127.0.0.1' })
  const opened = new Promise<import('node-datachannel').DataChannel>((resolve) => peer.onDataChannel(resolve))
  await new Promise((resolve) => {
    peer.onGatheringStateChange((state) => state === 'complete' && resolve(null))
    peer.setRemoteDescription(offer, 'offer')
  })
  await page.evaluate((sdp) => barePeer.setRemoteDescription({ type: 'answer', sdp }), peer.localDescription()?.sdp)
  const channel = await opened
  await page.waitForFunction(() => bareChannel.readyState === 'open')
  const load = { count: (MEGABYTES * MIB) / MESSAGE_BYTES, size: MESSAGE_BYTES }

  let missing = load.count
  const arrived = new Promise((resolve) => channel.onMessage(() => --missing || resolve(null)))
  const sending = () =>
    page.evaluate(async ({ count, size }) => {
      const message = new Uint8Array(size)
      bareChannel.bufferedAmountLowThreshold = 2 ** 18
      for (let sent = 0; sent < count; sent++) {
        if (bareChannel.bufferedAmount > 2 ** 20)
          await new Promise((resolve) => bareChannel.addEventListener('bufferedamountlow', resolve, { once: true }))
        bareChannel.send(message)
      }
    }, load)
  const up = await speedOf(() => Promise.all([sending(), arrived]))

  let unsent = load.count
  const pump = () => {
    for (; unsent > 0 && channel.bufferedAmount() <= MIB; unsent--) channel.sendMessageBinary(Buffer.alloc(load.size))
  }
  channel.setBufferedAmountLowThreshold(MIB / 4)
  channel.onBufferedAmountLow(pump)
  channel.onMessage(pump)
  const down = await speedOf(() =>
    page.evaluate(
      ({ count }) =>
        new Promise((resolve) => {
          bareChannel.onmessage = () => --count || resolve(null)
          bareChannel.send('go')
        }),
      load,
    ),
  )
  peer.close()
  cleanup()
  return [up, down]
}

export const files: Figure = {
  lines: [
    { what: '256 MB to a computer, directly', unit: 'MB/s', bar: { atLeast: (bare) => bare * 0.7 } },
    { what: 'the same bytes back, directly', unit: 'MB/s', bar: { atLeast: (bare) => bare * 0.7 } },
    { what: 'held by the page while it sends', unit: 'MB', bar: { atMost: 64 } },
    { what: 'longest task while it sends (0: none above 50)', unit: 'ms', bar: { atMost: 50 } },
    { what: '256 MB to a computer, through the relay', unit: 'MB/s' },
    { what: 'the same bytes back, through the relay', unit: 'MB/s' },
  ],
  async measure(product) {
    const page = await product.open({ as: people.owner, context: DIRECT })
    return (await page.title()) === 'Bare chat' ? measureBare(page) : measureProduct(product, page)
  },
}
