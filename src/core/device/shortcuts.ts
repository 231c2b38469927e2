import { IS_MAC } from './surface'

const KEY_NAMES: Record<string, string> = {
  '⌘': 'Ctrl+',
  '⌃': 'Ctrl+',
  '⌥': 'Alt+',
  '⇧': 'Shift+',
  '↵': 'Enter',
  '⏎': 'Enter',
}

/** Shortcuts are written with the symbols of macOS; other keyboards have words on those keys. */
export const localizeShortcut = (shortcut: string, isMac = IS_MAC) =>
  isMac ? shortcut : [...shortcut].map((symbol) => KEY_NAMES[symbol] ?? symbol).join('')
