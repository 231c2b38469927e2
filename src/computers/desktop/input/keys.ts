// Keys as the remote computer knows them: X11 keysyms, with the physical key's name where there is one.
import { wait } from '@/core/wait'
import type { RfbClient } from '../rfb-client'

export const Keysym = {
  BackSpace: 65288,
  Tab: 65289,
  Return: 65293,
  Escape: 65307,
  Home: 65360,
  End: 65367,
  Shift_L: 65505,
  Control_L: 65507,
  Alt_L: 65513,
  Super_L: 65515,
  v: 118,
} as const

const UNICODE_KEYSYMS = 0x1000000
/** For the remote clipboard to take what is about to be pasted. */
export const PASTE_DELAY_MS = 150

export type RemoteOs = 'linux' | 'darwin'
type Stroke = [keysym: number, name: string | null, down?: boolean]
interface KeySink {
  sendKey(...stroke: Stroke): void
}
type ModifierFlag = 'shiftKey' | 'ctrlKey' | 'altKey' | 'metaKey'

export interface Key {
  keysym: number
  name: string | null
}

interface KeyCombo extends Key {
  mods: number[]
}

const MODIFIERS: [flag: ModifierFlag, name: RegExp, keysyms: number[]][] = [
  ['shiftKey', /^Shift(Left|Right)$/, [65505, 65506]],
  ['ctrlKey', /^Control(Left|Right)$/, [65507, 65508]],
  ['altKey', /^Alt(Left|Right)$/, [65513, 65514, 65027, 65406]],
  ['metaKey', /^Meta(Left|Right)$/, [65515, 65516]],
]

const flagByName = (name: string | null) => MODIFIERS.find(([, pattern]) => pattern.test(name ?? ''))?.[0]

export const isModifierKey = ({ key, code }: KeyboardEvent) =>
  ['Shift', 'Control', 'Alt', 'Meta', 'AltGraph'].includes(key) || flagByName(code) !== undefined

/** The modifiers that the remote computer believes to be down. A release gets lost whenever the system takes a key. */
export class ModifierTracker {
  held: (Key & { flag: ModifierFlag })[] = []

  track(keysym: number, name: string | null, down?: boolean): void {
    const flag = flagByName(name) ?? MODIFIERS.find(([, , keysyms]) => keysyms.includes(keysym))?.[0]
    if (!flag) return
    this.held = this.held.filter((key) => key.keysym !== keysym || (down && key.name !== name))
    if (down) this.held.push({ keysym, name, flag })
  }

  /** Those that the event shows to be up. They are forgotten. */
  staleReleases(event: Partial<Record<ModifierFlag, boolean>>): Key[] {
    const stale = this.held.filter(({ flag }) => !event[flag])
    this.held = this.held.filter(({ flag }) => event[flag])
    return stale.map(({ keysym, name }) => ({ keysym, name }))
  }

  releaseAll = (): Key[] => this.staleReleases({})
}

/**
 * Keys typed while a paste is on its way follow it, and the next paste follows them: a Tab that overtook one would put
 * a name into the password. The modifiers that are down are up meanwhile: they would change the paste's own shortcut,
 * and any click.
 */
export class KeyOrder implements KeySink {
  readonly modifiers = new ModifierTracker()
  private lifted = new Map<number, string | null>()
  private held: (Stroke | ((isLost: boolean) => void))[] = []
  private pastes = 0

  constructor(private readonly direct: KeySink) {}

  sendKey(...stroke: Stroke): void {
    const [keysym, , down] = stroke
    this.modifiers.track(...stroke)
    if (this.pastes === 0) this.direct.sendKey(...stroke)
    else if (down !== false || this.held.length > 0 || !this.lifted.delete(keysym)) this.held.push(stroke)
  }

  async paste(run: (keys: KeySink) => Promise<void>): Promise<void> {
    if (this.held.length > 0)
      return new Promise((resolve) => this.held.push((isLost) => resolve(isLost ? undefined : this.paste(run))))
    if (this.pastes++ === 0) this.lift()
    try {
      await run(this.direct)
    } finally {
      // Only now does the application fetch the clipboard.
      setTimeout(() => --this.pastes === 0 && this.resume(), PASTE_DELAY_MS)
    }
  }

  /** Forgets what still waits, but leaves no key down. */
  letGo(): void {
    for (const next of this.takeHeld()) {
      if (typeof next === 'function') next(true)
      else if (next[2] === false) this.direct.sendKey(...next)
    }
  }

  private lift(): void {
    this.lifted = new Map(this.modifiers.held.map(({ keysym, name }) => [keysym, name]))
    for (const [keysym, name] of this.lifted) this.direct.sendKey(keysym, name, false)
  }

  /** Types it all again, up to the next paste. */
  private resume(): void {
    const lifted = [...this.lifted].map(([keysym, name]): Stroke => [keysym, name, true])
    this.modifiers.held = []
    for (const next of [...lifted, ...this.takeHeld()]) {
      if (typeof next === 'function') next(false)
      else this.sendKey(...next)
    }
  }

  private takeHeld() {
    const { held } = this
    this.lifted.clear()
    this.held = []
    return held
  }
}

/** What a Mac's shortcut with Command means on Linux. */
export function linuxShortcutFor({
  key,
  code,
  shiftKey,
}: Pick<KeyboardEvent, 'key' | 'code' | 'shiftKey'>): KeyCombo[] {
  const shift = shiftKey ? [Keysym.Shift_L] : []
  const control = [Keysym.Control_L, ...shift]
  if (/^[a-z0-9]$/i.test(key)) return [{ mods: control, keysym: key.toLowerCase().charCodeAt(0), name: code }]
  const to = (name: 'Home' | 'End', mods: number[]) => ({ mods, keysym: Keysym[name], name })
  const combos: Record<string, KeyCombo[]> = {
    ArrowLeft: [to('Home', shift)],
    ArrowRight: [to('End', shift)],
    ArrowUp: [to('Home', control)],
    ArrowDown: [to('End', control)],
    Backspace: [to('Home', [Keysym.Shift_L]), { mods: [], keysym: Keysym.BackSpace, name: 'Backspace' }],
  }
  return combos[key] ?? []
}

export function sendKeyCombo(client: KeySink, { mods, keysym, name }: KeyCombo): void {
  for (const modifier of mods) client.sendKey(modifier, null, true)
  client.sendKey(keysym, name)
  for (const modifier of mods.toReversed()) client.sendKey(modifier, null, false)
}

export function typeText(client: KeySink, text: string): void {
  for (const character of text) {
    const point = character.codePointAt(0) ?? 0
    if (character === '\n') client.sendKey(Keysym.Return, 'Enter')
    else client.sendKey(point < 256 ? point : UNICODE_KEYSYMS + point, null)
  }
}

export const sendPasteShortcut = (client: KeySink, os: RemoteOs) =>
  sendKeyCombo(client, { mods: [os === 'darwin' ? Keysym.Alt_L : Keysym.Control_L], keysym: Keysym.v, name: 'KeyV' })

export function pasteText(client: RfbClient, text: string, os: RemoteOs): Promise<void> {
  return client.keys.paste(async (keys) => {
    client.clipboardPasteFrom(text)
    await wait(PASTE_DELAY_MS)
    sendPasteShortcut(keys, os)
  })
}
