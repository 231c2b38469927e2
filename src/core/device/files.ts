// Opening and saving a file with what this device offers. Only reading throws.
import { parseUrl } from '../rules/addresses'
import { filePlanFor, type LinkedFile } from '../rules/files/files'
import { SERVER_ORIGIN } from '../transport/origin'
import { desktopBridge, phonePlugin } from './bridge'
import { IS_DESKTOP_SHELL, IS_MOBILE_APP } from './surface'

type LocalOpenResult = 'opened' | 'noApp' | 'failed'

const desktopFiles = () => (IS_DESKTOP_SHELL ? desktopBridge()?.files : undefined)

/** A tablet may call itself a Macintosh, but no Mac has a touch screen. */
export const isMobileDevice = ({ userAgent, maxTouchPoints } = navigator) =>
  IS_MOBILE_APP || /iPhone|iPad|iPod|Android/.test(userAgent) || (userAgent.includes('Macintosh') && maxTouchPoints > 1)

const resolveServerUrl = (url: string) => parseUrl(url, SERVER_ORIGIN || location.href)?.href ?? url

export const canOpenLocally = () => Boolean(desktopFiles()?.open ?? phonePlugin('FilePreview'))
export const hasDesktopDownload = () => Boolean(desktopFiles()?.download)

/** What a click on a link to this file does here. */
export const previewPlan = (file: LinkedFile) =>
  filePlanFor(file, {
    mobile: isMobileDevice(),
    readsBytes: !IS_DESKTOP_SHELL || Boolean(desktopFiles()?.read),
    opensLocally: canOpenLocally(),
  })

/** A copy, since the bridge's bytes may lie inside a larger buffer. */
export async function readDesktopFile(url: string, maxBytes: number) {
  const answer = await desktopFiles()?.read?.(resolveServerUrl(url), maxBytes)
  if (answer?.ok) return new Uint8Array(answer.bytes)
  if (answer?.reason === 'too_large') return 'tooLarge'
  throw new Error(answer ? 'desktop read failed' : 'desktop read unavailable')
}

async function openViaDesktop(url: string, name: string): Promise<LocalOpenResult> {
  const answer = await desktopFiles()?.open?.(resolveServerUrl(url), name)
  if (answer?.ok) return 'opened'
  return answer?.reason === 'no_app' ? 'noApp' : 'failed'
}

async function openViaNativePreview(url: string, name: string): Promise<LocalOpenResult> {
  const preview = phonePlugin('FilePreview')
  await preview?.open({ url: new URL(url, location.href).href, name })
  return preview ? 'opened' : 'failed'
}

export const openFileLocally = (url: string, name: string): Promise<LocalOpenResult> =>
  (IS_DESKTOP_SHELL ? openViaDesktop : openViaNativePreview)(url, name).catch(() => 'failed')

/** The state in which the download ended; `null` when the app can't download. */
export async function downloadViaDesktop(url: string, name: string): Promise<string | null> {
  try {
    return (await desktopFiles()?.download?.(resolveServerUrl(url), name))?.state ?? null
  } catch {
    return 'interrupted'
  }
}

/** For a download link's click: the desktop app saves the file itself, a browser follows the link. */
export function downloadOnDesktop(event: { preventDefault(): void }, url: string, name: string): void {
  if (!hasDesktopDownload()) return
  event.preventDefault()
  void downloadViaDesktop(url, name)
}
