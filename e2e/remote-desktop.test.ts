import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Locator, Page } from 'playwright-core'
import sharp from 'sharp'
import { expect } from 'vitest'
import { muxLabel } from '@/core/rules/computers/channels'
import { setComputerStatus } from '../server/computers/computers'
import { runningDisplay } from '../server/remote/desktop/displays'
import { connectedPeople } from '../server/remote/desktop/service'
import { hasXDesktop } from '../server/remote/desktop/x11/x-screen'
import { closePeers } from '../server/remote/peer'
import { setRuntime } from '../server/remote/records'
import { workspaceFolder } from '../server/remote/workspace'
import { computers, conversations, employees, people } from '../server/testing'
import { accessibilityFaults } from './browser'
import { openChat } from './chat'
import { openComputer } from './computer'
import { drawnScreenAt, lastLineAt, pictureIn, workplaceAt } from './desktop'
import { fingerOn } from './finger'
import { journey } from './journey'

const context = { permissions: ['microphone', 'clipboard-read', 'clipboard-write'] }
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true })
const pixelsOf = (canvas: Locator) => canvas.evaluate((element: HTMLCanvasElement) => element.toDataURL())

async function takeOver(within: Page | Locator) {
  await pictureIn(within, 'view').waitFor()
  await button(within, 'Take over').click()
  await pictureIn(within, 'control').waitFor()
}

async function compose(page: Page, spelling: string, text: string) {
  const device = await page.context().newCDPSession(page)
  await device.send('Input.imeSetComposition', { text: spelling, selectionStart: 0, selectionEnd: 0 })
  await device.send('Input.insertText', { text })
}

async function paste(page: Page, text: string) {
  await page.evaluate((text) => navigator.clipboard.writeText(text), text)
  await page.keyboard.press('Control+v')
}

journey('directly: types, pastes and copies while a colleague watches, and hands back', async ({ server, open }) => {
  server.write(() => setRuntime(server.app, computers.desk, { relay: false }))
  const asked = (pattern: RegExp) => server.requests.filter((line) => pattern.test(line)).length
  const [page, watcher] = await Promise.all([open({ as: people.owner, context }), open({ as: people.member, context })])
  await openChat(page, conversations.withWriter)
  await button(page, 'Choose what to open').click()
  await page.getByRole('menuitem', { name: /Workspace Files/ }).click()
  const window = page.getByRole('dialog', { name: "Employee's computer" })
  await window.getByText('goods').waitFor()
  await window.getByText('Direct, local network').waitFor()
  // Only the attempt is certain: on a busy machine the handshake misses its deadline, and a connection of its own follows.
  const labels = await page.evaluateHandle(() => {
    const opened: string[] = []
    const { createDataChannel } = RTCPeerConnection.prototype
    RTCPeerConnection.prototype.createDataChannel = function (label, options) {
      opened.push(label)
      return createDataChannel.call(this, label, options)
    }
    return opened
  })
  await window.getByRole('tab', { name: 'Remote Desktop' }).click()
  await takeOver(window)
  expect((await labels.jsonValue())[0], 'the desktop joins the files’ connection').toContain(muxLabel('rfb', ''))
  await openComputer(watcher, 'desktop')
  await watcher.getByText('林晓 is in control of this computer').waitFor()
  await pictureIn(watcher, 'view').waitFor()

  await page.keyboard.type('Hi!x')
  await page.keyboard.press('Backspace')
  await compose(page, 'qingyou', '青釉')
  await paste(page, '盖碗 150 ml')
  await expect.poll(() => lastLineAt(server)).toBe('Hi!青釉盖碗 150 ml')
  const both = () => Promise.all([pixelsOf(pictureIn(page, 'control')), pixelsOf(pictureIn(watcher, 'view'))])
  await expect.poll(async () => new Set(await both()).size, { message: 'both see the same' }).toBe(1)
  const [before] = await both()
  await page.keyboard.press('Control+c')
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('Hi!青釉盖碗 150 ml')

  // A modifier that stayed down would turn the next letter into a shortcut.
  await page.keyboard.down('Control')
  await page.evaluate(() => dispatchEvent(new Event('blur')))
  await compose(page, 'hao', '好')
  await page.keyboard.up('Control')
  await expect.poll(() => lastLineAt(server)).toMatch(/ml好$/)
  await expect.poll(async () => (await both()).includes(before)).toBe(false)

  const png = await sharp({ create: { width: 8, height: 8, channels: 3, background: 'teal' } })
    .png()
    .toBuffer()
  await page.evaluate(
    (bytes) =>
      navigator.clipboard.write([
        new ClipboardItem({ 'image/png': new Blob([new Uint8Array(bytes)], { type: 'image/png' }) }),
      ]),
    [...png],
  )
  await page.keyboard.press('Control+v')
  await expect.poll(() => drawnScreenAt(server).scene.windows.at(-1)?.picture).toBeDefined()
  await page.keyboard.press('Control+Shift+c')
  await window.getByText("Image from the employee's clipboard copied to yours").waitFor()
  expect(await accessibilityFaults(page, { within: '.kv-computer' })).toEqual([])

  await button(window, 'Switch remote view').click()
  await page.getByRole('menuitemcheckbox').click()
  await page.getByRole('menuitemradio', { name: 'Mail' }).click()
  await expect.poll(() => pictureIn(watcher, 'view').getAttribute('width')).toBe('1360')
  const shown = await pictureIn(page, 'control').boundingBox()
  await pictureIn(page, 'control').click({ position: { x: (shown?.width ?? 0) - 18, y: 18 } })
  await button(window, 'Switch remote view').click()
  await page.getByRole('menuitem', { name: 'Refresh apps' }).click()
  await button(window, 'Back to full desktop').click()

  const sessions = asked(/desktops.*\/sessions(\?|$)/)
  await button(window, 'Chat').click()
  await button(page, 'Collapse').click()
  await button(page.getByRole('alertdialog'), 'Cancel').click()
  await page.getByRole('button', { name: 'Return' }).click()
  await button(window, 'Hand back').click()
  await pictureIn(page, 'view').waitFor()
  expect(asked(/desktops.*\/sessions(\?|$)/), 'neither minimizing nor handing back connects anew').toBe(sessions)
  await watcher.context().close()

  closePeers(server.app)
  await expect.poll(() => asked(/desktops.*\/sessions(\?|$)/)).toBeGreaterThan(sessions)
  await pictureIn(page, 'view').waitFor()
  closePeers(server.app)
  await button(window, 'Retry').click()
  await pictureIn(page, 'view').waitFor()
  await window.getByRole('tab', { name: 'Workspace Files' }).click()
  await expect.poll(() => connectedPeople(server.app, workplaceAt(server))).toEqual([])
})

journey('by the relay, on the profile: an administrator takes over from a colleague', async ({ server, open }) => {
  server.write(() => setRuntime(server.app, computers.desk, { direct: false }))
  const [page, colleague] = await Promise.all([open({ as: people.admin, context }), open({ as: people.designer })])
  await takeOver(await openComputer(colleague, 'desktop'))
  await colleague.keyboard.type('one ')

  await page.getByRole('navigation').getByRole('button', { name: 'Digital staff' }).click()
  await page.getByText(employees.writer.name).first().click()
  const card = page.getByRole('region', { name: "Employee's computer" })
  await card.getByText('tap to watch live').click()
  await card.getByText('Via server').waitFor()
  await button(card, 'Take over').click()
  await button(page.getByRole('alertdialog', { name: 'Take over this computer?' }), 'Take over').click()
  await colleague.getByText('周然 took over this computer. You can watch.').waitFor()
  await colleague.keyboard.type('late')
  await pictureIn(card, 'control').click()
  await compose(page, 'er', '二')
  await paste(page, ' 三')
  await expect.poll(() => lastLineAt(server)).toBe('one 二 三')
  await pictureIn(colleague, 'view').waitFor()
  expect(await accessibilityFaults(page, { within: '.kv-desktop-card' })).toEqual([])
  await colleague.getByRole('tab', { name: 'Terminal' }).click()
  await colleague.getByText('Watching employee session').waitFor()
  const terminal = colleague.locator('.kv-tty-stage .xterm-rows')
  await terminal.getByText('shop-site').waitFor()
  await button(card, 'Hand back').click()
  await card.getByText('Employee in control').waitFor()
  await colleague.getByText('Watching employee session').waitFor({ state: 'detached' })
  await colleague.locator('.kv-tty-stage .xterm-screen').click()
  await expect
    .poll(async () => {
      await colleague.keyboard.type('7')
      return terminal.innerText()
    })
    .toContain('7')
  await card.getByText('tap to watch live').waitFor()

  const outsider = await open({ as: people.kilnMaster })
  await (await openComputer(outsider, 'desktop')).getByText('You may not view this computer.').waitFor()
})

journey('by touch: answers a Mac’s dialog, types, and hits the right spot when zoomed', async ({ server, open }) => {
  const page = await open({ as: people.owner, phone: true, context })
  const window = await openComputer(page, undefined, { computerId: computers.dedicated, agentId: employees.care.id })
  await window.getByText('A system dialog is waiting for a person').waitFor()
  await takeOver(window)
  const screen = drawnScreenAt(server, computers.dedicated)
  const finger = await fingerOn(page)
  await finger.down(window.getByRole('application', { name: 'Trackpad' }))
  await finger.move(0, 7, 1)
  await finger.up()
  await expect.poll(() => screen.pointer.y).toBeGreaterThan(420)
  await button(window, 'Left-click').tap()
  await expect.poll(() => screen.scene.hasDialog).toBe(false)

  await button(window, 'Keyboard').tap()
  await compose(page, 'hao', '好')
  await page.evaluate(() => navigator.clipboard.writeText('的'))
  await button(window, 'Paste').tap()
  await expect.poll(() => lastLineAt(server, computers.dedicated)).toBe('好的')

  await button(window, 'Trackpad').tap()
  await window.getByRole('application').waitFor({ state: 'detached' })
  const { x = 0, y = 0, width = 0, height = 0 } = (await pictureIn(page, 'control').boundingBox()) ?? {}
  const middle = { x: x + width / 2, y: y + height / 2 }
  const device = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...offsets: number[]) =>
    device.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: offsets.map((dx) => ({ ...middle, x: middle.x + dx })),
    })
  await touch('touchStart', -40, 40)
  await touch('touchMove', -80, 80)
  await touch('touchEnd')
  await button(window, '2.0× Reset').waitFor()
  await page.touchscreen.tap(middle.x + width / 4, middle.y)
  await expect.poll(() => Math.abs(screen.pointer.x - 1280 * (5 / 8))).toBeLessThan(8)
  expect(await accessibilityFaults(page, { within: '.kv-computer' })).toEqual([])

  await page.setViewportSize({ width: 844, height: 390 })
  await window.getByRole('tablist').waitFor({ state: 'hidden' })
  await button(window, 'Exit full').tap()
  await button(window, 'Hand back').tap()
  await pictureIn(page, 'view').waitFor()
})

journey.skipIf(!hasXDesktop())('types and pastes into a real X terminal', async ({ server, open }) => {
  server.app.settings.xDesktop = true
  const page = await open({ as: people.owner, context })
  await takeOver(await openComputer(page, 'desktop'))
  const workplace = workplaceAt(server)
  const file = join(workspaceFolder(server.app, workplace), 'typed.txt')
  const typed = () => existsSync(file) && readFileSync(file, 'utf8')
  await page.keyboard.type('echo Hi ')
  await compose(page, 'qingyou', '青釉')
  await page.keyboard.type(' > typed.txt\n')
  await expect.poll(typed).toBe('Hi 青釉\n')
  await paste(page, 'echo 盖碗 > typed.txt\n')
  await expect.poll(typed).toBe('盖碗\n')

  const screen = runningDisplay(server.app, workplace)?.screen
  await screen?.writeClipboardImage(Buffer.from('a picture'))
  await expect.poll(async () => String(await screen?.readClipboardImage())).toBe('a picture')
  await screen?.show('notes', { width: 600, height: 480 })
  await expect.poll(async () => (await screen?.capture())?.pixels.toString('hex', 0, 3)).toBe('faf6ec')
  await expect.poll(() => pictureIn(page, 'control').getAttribute('width')).toBe('600')
})

journey(
  'an offline computer offers nothing to take over, and shows its picture once back',
  async ({ server, open }) => {
    const setStatus = (status: 'online' | 'offline') =>
      server.write(() => setComputerStatus(server.app, { id: computers.desk }, status))
    setStatus('offline')
    const page = await open({ as: people.owner })
    await openComputer(page, 'desktop')
    await page.getByRole('alert').getByText('Computer offline').waitFor()
    expect(await button(page, 'Take over').count()).toBe(0)
    setStatus('online')
    await pictureIn(page, 'view').waitFor()
  },
)
