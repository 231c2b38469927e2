import { expect, onTestFinished, test, vi } from 'vitest'
import { singleAppBannerFor, suggestFrameSize } from './app-view-rules'
import { KeyOrder, Keysym, linuxShortcutFor, ModifierTracker, sendKeyCombo, typeText } from './input/keys'
import {
  followTrackpadCursor,
  IDENTITY_VIEWPORT,
  moveTrackpadPointer,
  type PadFacts,
  pinchTouchViewport,
  shouldShowTrackpadPad,
  snapTouchViewport,
} from './input/touch-rules'
import { desktopErrorKey } from './messages'
import { pickDesktopQuality } from './quality'
import { countCandidateTypes, readSrflxAddresses } from './road'

test.each<[...Parameters<typeof pickDesktopQuality>, number[]]>([
  ['auto', { route: 'relay', rttMs: 1 }, [4, 8]],
  ['auto', { route: 'direct', pair: 'host→host' }, [8, 2]],
  ['auto', { route: 'direct', pair: 'host→host', rttMs: 40 }, [7, 5]],
  ['auto', { route: 'direct', pair: 'host→srflx', rttMs: 5 }, [7, 5]],
  ['auto', { route: 'direct', pair: 'host→host', rttMs: 250 }, [4, 8]],
  ['auto', { route: 'direct', pair: 'host→host', cellular: true }, [4, 8]],
  ['hd', { route: 'relay' }, [7, 4]],
  ['smooth', { route: 'relay' }, [2, 9]],
])('quality %s on %j is %j', (preset, facts, levels) => expect(pickDesktopQuality(preset, facts)).toEqual(levels))

test.each([
  ['desktop_not_controlled_by_you (409)', 'errTakeFirst'],
  ['desktop_control_forbidden (403)', 'errMayNotControl'],
  ['app_scope_locked (403)', 'errAppScopeLocked'],
  ['locked_app_not_running (409)', 'errLockedAppNotRunning'],
  ['slow down (429)', 'errWatchersFull'],
  ['in use (409)', 'errBusy'],
  ['Failed to fetch', 'errNetwork'],
  ['broken (500)', 'errGeneric'],
])('"%s" is told as %s', (text, key) => expect(desktopErrorKey(new Error(text))).toBe(`desktop.${key}`))

test('candidates are counted by type, and public addresses listed once', () => {
  const lines = ['10.0.0.2 host', '9.9.9.9 srflx', '10.0.0.3 host', '8.8.8.8 srflx', '9.9.9.9 srflx']
  const sdp = lines.map((line) => `a=candidate:1 1 udp 1 ${line.replace(' ', ' 9 typ ')}`).join('\r\n')
  expect([countCandidateTypes(sdp), readSrflxAddresses(sdp)]).toEqual(['host×2 srflx×3', '8.8.8.8,9.9.9.9'])
})

function keysSentBy(send: (client: Parameters<typeof typeText>[0]) => unknown): string {
  const sent: string[] = []
  send({ sendKey: (keysym, _, down) => void sent.push(`${down === undefined ? '' : down ? '+' : '-'}${keysym}`) })
  return sent.join(' ')
}

test.each([
  ['ArrowLeft', false, '65360'],
  ['ArrowUp', true, '+65507 +65505 65360 -65505 -65507'],
  ['Backspace', false, '+65505 65360 -65505 65288'],
  ['Z', true, '+65507 +65505 122 -65505 -65507'],
  ['Meta', false, ''],
])('Command with %s (Shift: %s) reaches Linux as "%s"', (key, shiftKey, sent) => {
  const combos = linuxShortcutFor({ key, code: key, shiftKey })
  expect(keysSentBy((client) => combos.map((combo) => sendKeyCombo(client, combo)))).toBe(sent)
})

test('text is typed by code point', () => {
  expect(keysSentBy((client) => typeText(client, 'é中😀\n'))).toBe(`233 ${0x1004e2d} ${0x101f600} 65293`)
})

const { Control_L, Return, Tab, v } = Keysym

async function pasteSlowly(keys: Parameters<typeof typeText>[0]) {
  await Promise.resolve()
  keys.sendKey(v, null)
}

test.each<[string, (order: KeyOrder) => void, number[]]>([
  ['follow it', (order) => order.sendKey(Tab, null), [-Control_L, v, Control_L, Tab]],
  [
    'precede the next one',
    (order) => {
      order.sendKey(Tab, null)
      void order.paste(pasteSlowly)
      order.sendKey(Control_L, null, false)
    },
    [-Control_L, v, Control_L, Tab, -Control_L, v],
  ],
  ['have no modifier that was let go before them', (order) => order.sendKey(Control_L, null, false), [-Control_L, v]],
  [
    'are forgotten with the control, but for releases',
    (order) => {
      order.sendKey(Return, null, true)
      order.sendKey(Return, null, false)
      order.letGo()
    },
    [-Control_L, -Return, v],
  ],
])('keys typed during a paste, with Control down, %s', async (_, type, expected) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const sent: number[] = []
  const order = new KeyOrder({ sendKey: (keysym, _, down) => void sent.push(down === false ? -keysym : keysym) })
  order.sendKey(Control_L, 'ControlLeft', true)
  void order.paste(pasteSlowly)
  type(order)
  await vi.runAllTimersAsync()
  expect(sent.slice(1)).toEqual(expected)
})

test('a modifier whose release got lost is released once', () => {
  const tracker = new ModifierTracker()
  tracker.track(65505, 'ShiftLeft', true)
  tracker.track(65513, 'MetaLeft', true)
  tracker.track(97, 'KeyA', true)
  expect(tracker.staleReleases({ metaKey: true })).toEqual([{ keysym: 65505, name: 'ShiftLeft' }])
  expect([tracker.releaseAll(), tracker.releaseAll()]).toEqual([[{ keysym: 65513, name: 'MetaLeft' }], []])
})

const box = { width: 400, height: 250 }

test.each([
  [2, 1, 0.52],
  [7, 1, 0.95],
  [100, 1, 2.35],
  [7, 2.25, 0.95 / 1.5],
])('a finger that moves %d px at the zoom %d has the gain %d', (x, scale, gain) => {
  const moved = moveTrackpadPointer({ x: 0, y: 0 }, { x, y: 0 }, box, scale, { sensitivity: 'normal' })
  expect(moved.x).toBeCloseTo((x * gain) / box.width, 6)
})

test('a pinch keeps its spot, stops at 3 and snaps back from near 1; the view follows the cursor', () => {
  const pinch = (ratio: number) =>
    pinchTouchViewport(IDENTITY_VIEWPORT, { x: 300, y: 125 }, { x: 300, y: 125 }, ratio, box)
  expect([pinch(2), pinch(5).scale, snapTouchViewport(pinch(1.1))]).toEqual([
    { scale: 2, tx: -100, ty: 0 },
    3,
    IDENTITY_VIEWPORT,
  ])
  expect(followTrackpadCursor(pinch(2), { x: 0.25, y: 1 }, box)).toEqual({ scale: 2, tx: 44, ty: -125 })
})

test.each<[Partial<PadFacts>, boolean]>([
  [{}, true],
  [{ keyboardOpen: true, trackpadPadMode: 'show' }, false],
  [{ singleApp: true }, false],
  [{ viewport: { width: 820, height: 1180 } }, false],
  [{ viewport: { width: 844, height: 390 }, trackpadPadMode: 'show' }, true],
  [{ frame: { width: 584, height: 1092 } }, false],
])('with %j the pad shows: %s', (facts, shows) => {
  const phone = { coarsePointer: true, mode: 'control', pointerMode: 'trackpad', trackpadPadMode: 'auto' } as const
  const plain = { zoomed: false, keyboardOpen: false, immersive: false, singleApp: false }
  const sizes = { viewport: { width: 390, height: 844 }, frame: { width: 1280, height: 800 } }
  expect(shouldShowTrackpadPad({ ...phone, ...plain, ...sizes, ...facts })).toBe(shows)
})

test.each([
  [390, 844, true, true, '584×876'],
  [390, 844, true, false, '584×1092'],
  [844, 390, true, false, '1054×480'],
  [1920, 1080, false, false, '1600×920'],
  [300, 300, false, false, '640×480'],
])('a viewer of %d×%d (compact %s, pad %s) asks for %s', (width, height, compact, reserveTrackpad, size) => {
  expect(Object.values(suggestFrameSize({ width, height, compact, reserveTrackpad })).join('×')).toBe(size)
})

test('the banner goes by the process, keeps the name of a closed application, and rests during a change', () => {
  const apps = [1, 2].map((pid) => ({ appId: 'shop', name: 'Shop', pid, minimized: pid === 2 }))
  const facts = { target: { kind: 'app', appId: 'SHOP', pid: 2 } as const, apps, appsLoaded: true, appsBusy: false }
  expect(singleAppBannerFor(facts)).toMatchObject({ kind: 'minimized', pid: 2 })
  expect(singleAppBannerFor({ ...facts, apps: [], lastKnownName: 'Shop' })).toMatchObject({
    kind: 'closed',
    appName: 'Shop',
  })
  expect(singleAppBannerFor({ ...facts, appsBusy: true })).toBeNull()
})
