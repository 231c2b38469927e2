import { desktopBridge } from './bridge'

/** Rejects when the text was not written, so that no screen says "Copied" in vain. */
export async function writeClipboardText(text: string): Promise<void> {
  const desktop = desktopBridge()?.clipboard
  if (desktop?.writeText) return desktop.writeText(text)
  // Pages served over plain HTTP have no clipboard.
  if (!navigator.clipboard?.writeText) throw new Error('clipboard unavailable')
  return navigator.clipboard.writeText(text)
}
